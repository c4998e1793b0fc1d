import { hasRole } from '../foundation/users/permissions'
import { accounts } from '../platform/accounts'
import { addAdminPage } from '../shell/admin/addAdminPage'

export const registerAdminPages = () =>
  addAdminPage('/admin/chatpal', {
    name: 'chatpal-admin',
    permission: () => hasRole(accounts.userId() ?? '', 'admin'),
    menu: { i18nLabel: 'Chatpal_AdminPage', icon: 'magnifier' },
    screen: async () => (await import('./chatpal/Admin')).ChatpalAdmin,
  })
