/*
 * Plays an OAuth provider, the proxy in front of it and the chat server's callback. The sign-in
 * page redirects with a code; the callback at /_oauth trades the code for a credential and hands
 * its token and secret to the client's page, which logs in with both. Through the proxy, the
 * request passes /proxy/redirect on the way out and /proxy/oauth_redirect on the way back.
 */
import { randomId } from '../../../client/platform/random'
import type { OAuthState } from '../../../client/sign-in/providers/oauthFlow'
import { loginHandlers } from '../../chat/login'
import { parseJson } from '../../core/check'
import { ServerError } from '../../core/errors'
import { redirect } from '../../core/replies'
import type { Server } from '../../core/server'
import { addSignInPage, literal, loginServices, outsideURL, requireOwn, scriptPage, Tickets } from './outside'

export const registerOAuth = (server: Server) => {
  const codes = new Tickets()
  const credentials = new Tickets()

  // One page for every provider, whatever its authorize path.
  addSignInPage(server, 'oauth/*path', 'OAuth provider', (user, { query }) => {
    if (
      !loginServices(server).findOne({ clientId: String(query.get('client_id')) }) ||
      query.get('response_type') !== 'code'
    ) {
      throw new ServerError(400, 'Unknown client')
    }
    const back = query.get('redirect_uri')
    // The proxy's return address lies on the outside origin, which requireOwn would refuse, so it
    // is let through by exact comparison.
    const address = back === outsideURL(server, 'proxy/oauth_redirect') ? back : requireOwn(server, back)
    const answer = new URLSearchParams(user ? { code: codes.issue(user) } : { error: 'access_denied' })
    answer.set('state', query.get('state') ?? '')
    return redirect(`${address}?${answer}`)
  })

  server.route('GET', '/outside/proxy/redirect/:address', ({ params: { address } }) => {
    if (!address.startsWith(outsideURL(server, 'oauth/'))) throw new ServerError(400, 'Unknown provider')
    // encodeURI would escape the percent signs of escapes already present: a%20b becomes a%2520b,
    // and the replacement turns it back into a%20b.
    return redirect(encodeURI(address).replaceAll('%25', '%'))
  })

  server.route('GET', '/outside/proxy/oauth_redirect', ({ query }) => {
    // The proxy finds the real return address before the exclamation mark and the client's state
    // after it, and passes on only the latter. Without a mark the state becomes empty.
    const [back, state = ''] = (query.get('state') ?? '').split('!')
    query.set('state', state)
    return redirect(`${requireOwn(server, back)}?${query}`)
  })

  server.route('GET', '/_oauth/:service', ({ params: { service }, query }) => {
    if (!loginServices(server).findOne({ service })) throw new ServerError(404, 'Service not configured')
    const state = parseJson(String(Buffer.from(query.get('state') ?? '', 'base64url'))) as OAuthState
    const { credentialToken } = state
    const user = codes.redeem(query.get('code'))
    // A refused login has no code to redeem, so both user and secret are undefined.
    const credentialSecret = user && randomId(32)
    // Stored under token and secret together, so the login handler finds it only when the client
    // presents both.
    if (user) credentials.issue(user, `${credentialToken} ${credentialSecret}`)
    if (user && service === 'tokenpass') {
      server.data.users.update(user._id, { $set: { 'services.tokenpass': { name: user.name } } })
    }
    // JSON leaves out undefined fields: a success carries no error and a refusal no secret.
    const answer = literal({
      credentialToken,
      credentialSecret,
      error: user ? undefined : 'The provider refused the login',
    })
    // In redirect style the same window goes on, so the answer waits in sessionStorage. A popup
    // posts it to its opener or, having none, broadcasts it and closes.
    return scriptPage(
      state.loginStyle === 'redirect'
        ? `sessionStorage.setItem('pn-oauth-answer', JSON.stringify(${answer}))
           location.replace(${literal(requireOwn(server, state.redirectUrl))})`
        : `if (opener) opener.postMessage(${answer}, location.origin)
           else {
             new BroadcastChannel('pn-oauth-answer').postMessage(${answer})
             close()
           }`,
    )
  })

  loginHandlers(server).add('oauth', ({ oauth }) => {
    const { credentialToken, credentialSecret } = Object(oauth)
    return credentials.require(`${credentialToken} ${credentialSecret}`)
  })
}
