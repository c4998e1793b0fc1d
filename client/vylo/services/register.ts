/*
 * Brings the services and the form for direct conversations into the client. The templates load on
 * demand, the list gets a route that needs a login, and the sidebar gets a button for the list and
 * two create entries that open the forms.
 */
import { settings } from '../../foundation/settings'
import { router } from '../../platform/router'
import { templatesFrom } from '../../platform/templates'
import { drawMain } from '../../shell/document/page'
import { goTo, openForm, sidebarMenus } from '../../shell/drawer/sidebarMenus'
import { withLogin } from '../routes'

/** Without discussions there is no create menu: its button opens the forum dialog. */
const condition = () => settings.get('Discussion_enabled') === true

export const registerServices = () => {
  templatesFrom(() => import('./CreateDirectMessage'), ['vyloCreateDirectMessages'])
  templatesFrom(() => import('./CreateService'), ['vyloCreateService'])
  templatesFrom(() => import('./ServiceList'), ['vyloServiceList'])
  router.route('/services', { name: 'services', action: withLogin(() => drawMain('vyloServiceList')) })

  // The button and the create entry share these fields, and each adds its own order and action.
  const service = { id: 'service', name: 'Service', icon: 'livechat' } as const
  // Passes the opener's callback to the form, which calls it once it is done.
  const data = (onCreate: () => void) => ({ onCreate })
  sidebarMenus.buttons.add({ ...service, order: 60, action: () => goTo('services') })
  sidebarMenus.create.add({
    id: 'direct-messages',
    name: 'Direct_Messages',
    icon: 'lock',
    order: 10,
    condition,
    action: () => openForm('Direct_Messages', 'vyloCreateDirectMessages', data),
  })
  sidebarMenus.create.add({
    ...service,
    order: 40,
    condition,
    action: () => openForm('SERVICE_CREATE_NEW', 'vyloCreateService', data),
  })
}
