/*
 * Makes the administration pages reachable without loading their code: it hands over dynamic
 * imports, adds routes and a sidebar entry, and starts one check in the background. The two routes
 * below /admin are fallbacks that fetch the pages on demand. Once these are registered the current
 * route is repeated, so that the page which owns the address can take over.
 */
import { settings } from '../foundation/settings'
import { hasAtLeastOnePermission, hasRole } from '../foundation/users/permissions'
import { accounts } from '../platform/accounts'
import { phoneShell } from '../platform/host'
import { until } from '../platform/reactivity'
import { router } from '../platform/router'
import { templatesFrom } from '../platform/templates'
import { drawMain, drawPage } from '../shell/document/page'
import { AdminBox, adminPermissions } from '../shell/drawer/adminBox'
import { sidebarMenus } from '../shell/drawer/sidebarMenus'
import { gate } from '../shell/gate'

const registerRoutes = () => {
  let loading: Promise<void> | undefined
  // Both fallback routes share this promise, so the pages are loaded and the route repeated once,
  // however often load is called.
  const load = () =>
    (loading ??= AdminBox.loadPages().then(() => {
      // The address may be one of the pages that have just been registered.
      if (router.pattern()?.startsWith('/admin')) router.repeat()
    }))

  router.route('/admin/:group?', {
    name: 'admin',
    fallback: true,
    load,
    // The bare address /admin has no group and is sent on to info with its query kept.
    action: ({ group }, query) =>
      group ? drawMain('SettingsRoute', { group }) : router.go('admin', { group: 'info' }, query),
  })
  router.route('/admin/:page/:a/:b?/:c?/:d?', {
    fallback: true,
    load,
    action: () => drawPage('PageNotFound'),
  })
}

/** Pages that others link to: an OAuth client, or an email. */
const registerLinkedPages = () => {
  templatesFrom(() => import('./oauth/Authorize'), ['authorize', 'oauth404'])
  templatesFrom(() => import('./mailer/MailerUnsubscribe'), ['mailerUnsubscribe'])
  router.route('/oauth/authorize', { action: () => drawMain('authorize') })
  router.route('/oauth/error/:error', { action: (params) => drawMain('oauth404', params) })
  router.route('/mailer/unsubscribe/:_id/:createdAt', {
    name: 'mailer-unsubscribe',
    action: () => drawPage('logoLayout', { render: 'mailerUnsubscribe' }),
  })
}

const checkAddressOnce = async () => {
  // With the gate open, the user's own record and its roles are here. The address may be corrected by now.
  await until(
    () => settings.cachedCollection.synced.get() && settings.get('Site_Url') && accounts.userId() && gate() === 'open',
  )
  // The import comes after the role check, so other users never fetch this module. The wait above
  // has just found a user id, which the non-null assertion rests on.
  if (hasRole(accounts.userId()!, 'admin')) (await import('./siteAddress')).checkSiteAddress()
}

export const registerAdmin = () => {
  templatesFrom(() => import('./AdminFlex'), ['adminFlex'])
  AdminBox.pagesFrom(() => import('./adminPages'))
  registerRoutes()
  registerLinkedPages()
  // Not awaited, as the check may wait for a sign-in that comes much later, and the menu entry
  // below must not wait with it.
  if (!phoneShell) checkAddressOnce().catch(console.error)
  sidebarMenus.options.add({
    id: 'administration',
    name: 'Administration',
    icon: 'customize',
    condition: () => hasAtLeastOnePermission(adminPermissions),
    action: () => router.go('admin', { group: 'info' }),
  })
}
