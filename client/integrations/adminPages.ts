import { addAdminPage } from '../shell/admin/addAdminPage'
import { mayManageAny } from './permissions'

/** Only the list leaves its permission to the frame. The other pages answer a missing one in their own ways. */
export const registerAdminPages = () => {
  addAdminPage('/admin/integrations', {
    name: 'admin-integrations',
    permission: mayManageAny,
    menu: { i18nLabel: 'Integrations', icon: 'code' },
    screen: async () => (await import('./Integrations')).Integrations,
  })
  addAdminPage('/admin/integrations/new', {
    name: 'admin-integrations-new',
    screen: async () => (await import('./NewIntegration')).NewIntegration,
  })
  addAdminPage('/admin/integrations/incoming/:id?', {
    name: 'admin-integrations-incoming',
    screen: async () => (await import('./editors/IncomingEditor')).IncomingEditor,
  })
  // Before the editor, which would take "history" for an id.
  addAdminPage('/admin/integrations/outgoing/:id?/history', {
    name: 'admin-integrations-outgoing-history',
    screen: async () => (await import('./history/History')).History,
  })
  addAdminPage('/admin/integrations/outgoing/:id?', {
    name: 'admin-integrations-outgoing',
    screen: async () => (await import('./editors/OutgoingEditor')).OutgoingEditor,
  })
  addAdminPage('/admin/integrations/additional/zapier', {
    name: 'admin-integrations-additional-zapier',
    screen: async () => (await import('./Zapier')).Zapier,
  })
}
