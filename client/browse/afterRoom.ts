/*
 * Registers the templates for creating a forum, for the directory and for invitations, along with
 * the routes and the menu entry that open them. The components are imported on demand.
 */
import { router } from '../platform/router'
import { templatesFrom } from '../platform/templates'
import { drawMain, drawPage } from '../shell/document/page'
import { openForm, sidebarMenus } from '../shell/drawer/sidebarMenus'

export const registerBrowseAfterRoom = () => {
  templatesFrom(() => import('./create/CreateChannel'), ['createChannel'])
  templatesFrom(() => import('./directory/Directory'), ['directory'])
  templatesFrom(() => import('./invitations/pages'), ['invite', 'secretURL'])

  // The names drawn here must match those registered above.
  router.route('/directory', { name: 'directory', action: () => drawMain('directory') })
  router.route('/invite/:hash', { name: 'invite', action: (link) => drawPage('invite', link) })
  router.route('/register/:hash', { name: 'register-secret-url', action: (link) => drawPage('secretURL', link) })

  sidebarMenus.create.add({
    id: 'forum',
    order: 20,
    name: 'Forum',
    icon: 'hashtag',
    // The callback that `openForm` supplies is passed on to the form as its data.
    action: () => openForm('CREATE_A_NEW_FORUM', 'createChannel', (onCreate) => ({ onCreate })),
  })
}
