/*
 * Plays the part of Facebook inside the server: a sign-in page, and one method whose `action`
 * switches the link on or off, lists the pages and subscribes to them. The state lives in
 * variables of this one registration and is not stored. A client asks to enable first and gets a
 * URL until that page has been opened; only then do the page actions work.
 */
import { check } from '../../../core/check'
import { ServerError } from '../../../core/errors'
import { signedInPage } from '../../../core/replies'
import type { Server } from '../../../core/server'

const signInPath = '/stand-in/facebook-sign-in'

/** Plays Facebook too: any API key will do, and opening the sign-in page signs in. */
export const registerFacebook = (server: Server) => {
  let enabled = false
  const pages = ['Parlonet Shop', 'Parlonet Outlet'].map((name, index) => ({
    id: `page-${index}`,
    name,
    subscribed: false,
  }))

  server.route('GET', signInPath, () => {
    enabled = true
    return signedInPage()
  })

  server.method('livechat:facebook', function (request) {
    this.requirePermission('view-livechat-facebook')
    check(request, 'object')
    const { action } = request
    const hasToken = Boolean(server.data.setting('Livechat_Facebook_API_Key'))
    if (action === 'initialState') return { enabled, hasToken }
    if (action === 'disable') {
      enabled = false
      return { success: true }
    }
    // The order of the checks matters: reading the state and disabling work without a key,
    // everything below needs one, and enabling has to come before the check that the link is on.
    if (!hasToken) throw new ServerError('invalid-facebook-token', 'No API key is set')
    if (action === 'enable') return enabled ? { success: true } : { success: false, url: server.url + signInPath }
    if (!enabled) throw new ServerError('integration-disabled', 'The integration is disabled')
    if (action === 'list-pages') return { pages }
    const page = pages.find(({ id }) => id === request.page)
    if (page) page.subscribed = action === 'subscribe'
    return { success: Boolean(page) }
  })
}
