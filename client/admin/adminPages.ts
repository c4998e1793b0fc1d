/*
 * Registers the pages of the administration: for each a path, a route name, often a permission and
 * a menu entry, and a function that imports its screen. A screen's code is therefore fetched when
 * the function is called, not when the client starts. The menu's labels are keys that the side
 * menu translates, and it turns the route names into links.
 */
import { hasRole } from '../foundation/users/permissions'
import { accounts } from '../platform/accounts'
import { loadPurifier } from '../platform/markup'
import { templatesFrom } from '../platform/templates'
import { addAdminPage } from '../shell/admin/addAdminPage'
import { AdminBox } from '../shell/drawer/adminBox'

/**
 * Shared by the two routes for a new and an existing role; a repeated import gives the same
 * module, so nothing is loaded twice.
 */
const rolePage = async () => (await import('./permissions/RolePage')).RolePage

/** The administration's own pages. The settings editor serves every other "/admin/:group". */
export const registerAdminPages = () => {
  templatesFrom(() => import('./settings/SettingsRoute'), ['SettingsRoute'])
  // Names no permission, unlike most pages here, so this call sets no condition of its own.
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
  // Takes several permissions, as the page serves more than one task: looking at users, creating
  // them and registering many at once.
  addAdminPage('/admin/users', {
    name: 'admin-users',
    permission: ['view-user-administration', 'create-user', 'bulk-register-user'],
    menu: { i18nLabel: 'Users', icon: 'team', order: 40 },
    screen: async () => (await import('./users/UsersPage')).UsersPage,
  })
  addAdminPage('/admin/permissions', {
    name: 'admin-permissions',
    permission: ['access-permissions', 'access-setting-permissions'],
    menu: { i18nLabel: 'Permissions', icon: 'lock' },
    screen: async () => (await import('./permissions/PermissionsPage')).PermissionsPage,
  })
  // The fixed "edit" at the end keeps role names apart from the page for a new role: a role called
  // "new" is edited at "/admin/permissions/new/edit", while "/admin/permissions/new" can't match
  // this pattern.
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
  // Only this first page of the import has a menu entry. Its order of 20 lies between Info with 10
  // and Rooms with 30, although it is registered after both.
  addAdminPage('/admin/import', {
    name: 'admin-import',
    permission: 'run-import',
    menu: { i18nLabel: 'Import', icon: 'import', order: 20 },
    screen: async () => (await import('./import/ImportHistory')).ImportHistory,
  })
  // The steps of an import have no entry of their own, so they are reached by their route names or
  // addresses.
  addAdminPage('/admin/import/new', {
    name: 'admin-import-new',
    permission: 'run-import',
    screen: async () => (await import('./import/NewImport')).NewImport,
  })
  addAdminPage('/admin/import/prepare', {
    name: 'admin-import-prepare',
    permission: 'run-import',
    screen: async () => (await import('./import/PrepareImport')).PrepareImport,
  })
  addAdminPage('/admin/import/progress', {
    name: 'admin-import-progress',
    screen: async () => (await import('./import/ImportProgress')).ImportProgress,
  })
  addAdminPage('/admin/invites', {
    name: 'invites',
    permission: 'create-invite-links',
    menu: { i18nLabel: 'Invites', icon: 'user-plus' },
    screen: async () => (await import('./invites/Invites')).Invites,
  })
  addAdminPage('/admin/emoji-custom', {
    name: 'emoji-custom',
    permission: 'manage-emoji',
    menu: { i18nLabel: 'Custom_Emoji', icon: 'emoji' },
    screen: async () => (await import('./customFiles/EmojiPage')).EmojiPage,
  })
  addAdminPage('/admin/custom-sounds', {
    name: 'custom-sounds',
    permission: 'manage-sounds',
    menu: { i18nLabel: 'Custom_Sounds', icon: 'volume' },
    screen: async () => (await import('./customFiles/SoundsPage')).SoundsPage,
  })
  addAdminPage('/admin/mailer', {
    name: 'admin-mailer',
    permission: 'access-mailer',
    menu: { i18nLabel: 'Mailer', icon: 'mail' },
    screen: async () => (await import('./mailer/Mailer')).Mailer,
  })
  addAdminPage('/admin/oauth-apps', {
    name: 'admin-oauth-apps',
    permission: 'manage-oauth-apps',
    menu: { i18nLabel: 'OAuth Apps', icon: 'discover' },
    screen: async () => (await import('./oauth/OAuthApps')).OAuthApps,
  })
  // The id is optional, so one screen serves both addresses, with and without an app, and has to
  // handle a missing id.
  addAdminPage('/admin/oauth-app/:id?', {
    name: 'admin-oauth-app',
    permission: 'manage-oauth-apps',
    screen: async () => (await import('./oauth/OAuthApp')).OAuthApp,
  })
  // Registered without a menu, because the entry needs a condition on a role, and the other
  // entries here go with permissions. It is added on its own below, and its href must stay equal
  // to this route's name or the link would lead nowhere.
  addAdminPage('/admin/federation-dashboard', {
    name: 'federation-dashboard',
    screen: async () => (await import('./federation/FederationDashboard')).FederationDashboard,
  })
  // Who may see the figures is for the server to say. Only the entry is kept to administrators.
  AdminBox.addOption({
    href: 'federation-dashboard',
    i18nLabel: 'Federation_Dashboard',
    icon: 'discover',
    // A function, so the role is looked up when the menu asks and not at registration, when nobody
    // may be logged in yet.
    permissionGranted: () => hasRole(accounts.userId() ?? '', 'admin'),
  })
  // The page and the purifier are fetched side by side, and the screen waits for both. Only the
  // first result, the page's module, is used; if either fails to load, the screen fails with it.
  addAdminPage('/admin/view-logs', {
    name: 'admin-view-logs',
    permission: 'view-logs',
    menu: { i18nLabel: 'View_Logs', icon: 'post' },
    // Lines drawn before the purifier is here would have no height to scroll by.
    screen: async () => (await Promise.all([import('./logs/ViewLogs'), loadPurifier()]))[0].ViewLogs,
  })
}
