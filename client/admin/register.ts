import { hasAtLeastOnePermission } from '../foundation/users/permissions'
import { router } from '../platform/router'
import { templatesFrom } from '../platform/templates'
import { AdminBox } from '../shell/drawer/adminBox'
import { sidebarMenus } from '../shell/drawer/sidebarMenus'
import { drawMain, drawPage } from '../shell/page/page'
import { PageNotFound } from '../shell/pages/PageNotFound'

/** Any one of them shows the way into the administration. */
const permissions = [
  'manage-emoji',
  'manage-oauth-apps',
  'manage-outgoing-integrations',
  'manage-incoming-integrations',
  'manage-own-outgoing-integrations',
  'manage-own-incoming-integrations',
  'manage-selected-settings',
  'manage-sounds',
  'view-logs',
  'view-privileged-setting',
  'view-room-administration',
  'view-statistics',
  'view-user-administration',
  'access-setting-permissions',
]

const registerRoutes = () => {
  let loading: Promise<void> | undefined
  const load = () =>
    (loading ??= AdminBox.loadPages().then(() => {
      // The address may be one of the pages that have just been registered.
      if (router.pattern()?.startsWith('/admin')) router.repeat()
    }))

  router.route('/admin/:group?', {
    name: 'admin',
    fallback: true,
    load,
    action: ({ group }, query) =>
      group ? drawMain('SettingsRoute', { group }) : router.go('admin', { group: 'info' }, query),
  })
  router.route('/admin/:page/:a/:b?/:c?/:d?', {
    fallback: true,
    load,
    action: () => drawPage(PageNotFound.templateName),
  })
}

export const registerAdmin = () => {
  templatesFrom(() => import('./AdminFlex'), ['adminFlex'])
  templatesFrom(() => import('./settings/SettingsRoute'), ['SettingsRoute'])
  AdminBox.pagesFrom(() => import('./adminPages'))
  registerRoutes()
  sidebarMenus.options.add({
    id: 'administration',
    name: 'Administration',
    icon: 'customize',
    condition: () => hasAtLeastOnePermission(permissions),
    action: () => router.go('admin', { group: 'info' }),
  })
}
