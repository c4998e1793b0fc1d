import { templatesFrom } from '../platform/templates'
import { addAdminPage } from '../shell/admin/addAdminPage'
import { registerToolPages } from './toolPages'

const rolePage = async () => (await import('./permissions/RolePage')).RolePage

/** The administration's own pages. The settings editor serves every other "/admin/:group". */
export const registerAdminPages = () => {
  templatesFrom(() => import('./settings/SettingsRoute'), ['SettingsRoute'])
  addAdminPage('/admin/info', {
    name: 'admin-info',
    menu: { i18nLabel: 'Info', icon: 'info-circled', order: 10 },
    screen: async () => (await import('./info/InformationPage')).InformationPage,
  })
  addAdminPage('/admin/rooms', {
    name: 'admin-rooms',
    permission: 'view-room-administration',
    menu: { i18nLabel: 'Rooms', icon: 'hashtag', order: 30 },
    screen: async () => (await import('./rooms/RoomsPage')).RoomsPage,
  })
  addAdminPage('/admin/users', {
    name: 'admin-users',
    permission: 'view-user-administration',
    menu: { i18nLabel: 'Users', icon: 'team', order: 40 },
    screen: async () => (await import('./users/UsersPage')).UsersPage,
  })
  addAdminPage('/admin/permissions', {
    name: 'admin-permissions',
    permission: ['access-permissions', 'access-setting-permissions'],
    menu: { i18nLabel: 'Permissions', icon: 'lock' },
    screen: async () => (await import('./permissions/PermissionsPage')).PermissionsPage,
  })
  addAdminPage('/admin/permissions/:name?/edit', {
    name: 'admin-permissions-edit',
    permission: 'access-permissions',
    screen: rolePage,
  })
  addAdminPage('/admin/permissions/new', {
    name: 'admin-permissions-new',
    permission: 'access-permissions',
    screen: rolePage,
  })
  addAdminPage('/admin/user-status-custom', {
    name: 'user-status-custom',
    permission: 'manage-user-status',
    menu: { i18nLabel: 'Custom_User_Status', icon: 'user' },
    screen: async () => (await import('./statuses/StatusesPage')).StatusesPage,
  })
  registerToolPages()
}
