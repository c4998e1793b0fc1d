/*
 * Plays a company site that signs users in to the chat from inside a frame. After sign-in its page
 * posts a login token to the chat window and sets a session cookie. While that cookie lasts, the
 * token route issues further tokens without a form. The iframe login handler redeems tokens from
 * either source, each once.
 */
import type { UserRecord } from '../../../client/foundation/data/records'
import { randomId } from '../../../client/platform/random'
import { loginHandlers } from '../../chat/login'
import { content, redirect } from '../../core/replies'
import type { Server } from '../../core/server'
import { addSignInPage, literal, outsideURL, page, requireOn, Tickets } from './outside'

/** A company's site whose sign-in page shows in place of the client's. Its session lasts two minutes. */
export const registerFrameSite = (server: Server) => {
  const tokens = new Tickets()
  const sessions = new Map<string, UserRecord>()
  const chatOrigin = () => new URL(server.url).origin

  addSignInPage(server, 'site/login', 'Example Corp', (user) => {
    // Refusing just shows the form again.
    if (!user) return redirect(outsideURL(server, 'site/login'))
    const session = randomId()
    sessions.set(session, user)
    const reply = page(`<p id="note">Signing in…</p><script>
addEventListener('message', ({ data }) => data.event === 'login-error' && (note.textContent = data.response))
parent.postMessage(${literal({ event: 'login-with-token', token: tokens.issue(user) })}, ${literal(chatOrigin())})
</script>`)
    // The frame belongs to another site than the chat, and browsers send a cookie there only with
    // SameSite=None, which in turn requires Secure.
    const cookie = `site_session=${session}; Max-Age=120; HttpOnly; SameSite=None; Secure; Partitioned`
    return { ...reply, headers: { ...reply.headers, 'set-cookie': cookie } }
  })

  for (const verb of ['GET', 'POST'] as const) {
    server.route(verb, '/outside/site/token', (request) => {
      const user = sessions.get(request.cookie('site_session') ?? '')
      // Without a known session the answer is an empty object, not an error. Browsers accept a
      // reply to a request with credentials only if it names the exact origin, so a wildcard would
      // not do.
      return content('json', JSON.stringify(user ? { token: tokens.issue(user) } : {}), {
        'access-control-allow-origin': chatOrigin(),
        'access-control-allow-credentials': 'true',
      })
    })
  }

  loginHandlers(server).add('iframe', ({ token }) => {
    requireOn(server, 'Accounts_iframe_enabled')
    return tokens.require(token)
  })
}
