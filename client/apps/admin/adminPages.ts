/*
 * Registers the admin routes for apps and the marketplace. Each screen is imported when its route
 * first asks for it, which keeps the screens out of the code that registers them.
 */
import { addAdminPage } from '../../shell/admin/addAdminPage'

const permission = 'manage-apps'

export const registerAdminPages = () => {
  // Shared by the installed app's page and the marketplace app's page, which differ in route name
  // and path.
  const details = async () => (await import('./AppManage')).AppManage

  // Registered without the permission that the other routes carry.
  addAdminPage('/admin/apps/what-is-it', {
    name: 'apps-what-is-it',
    screen: async () => (await import('./AppWhatIsIt')).AppWhatIsIt,
  })
  addAdminPage('/admin/apps', {
    name: 'apps',
    permission,
    menu: { i18nLabel: 'Apps', icon: 'cube' },
    screen: async () => (await import('./InstalledApps')).InstalledApps,
  })
  addAdminPage('/admin/apps/install', {
    name: 'app-install',
    permission,
    screen: async () => (await import('./AppInstall')).AppInstall,
  })
  // The fixed paths above, such as install, would fit this pattern too.
  addAdminPage('/admin/apps/:appId', { name: 'app-manage', permission, screen: details })
  addAdminPage('/admin/apps/:appId/logs', {
    name: 'app-logs',
    permission,
    screen: async () => (await import('./AppLogs')).AppLogs,
  })
  addAdminPage('/admin/marketplace', {
    name: 'marketplace',
    permission,
    menu: { i18nLabel: 'Marketplace', icon: 'cube' },
    screen: async () => (await import('./Marketplace')).Marketplace,
  })
  addAdminPage('/admin/marketplace/:appId', { name: 'marketplace-app', permission, screen: details })
}
