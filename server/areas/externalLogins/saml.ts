/*
 * Plays a SAML identity provider and the chat server's side of the exchange. The authorize route
 * sends the client's token along as RelayState, and the sign-in page adds an assertion. The
 * validate route redeems that and stores an attempt under the token, which the saml login handler
 * then redeems. Logging out leads to a plain page on the outside site.
 */
import { loginHandlers } from '../../chat/login'
import { check } from '../../core/check'
import { ServerError } from '../../core/errors'
import { redirect } from '../../core/replies'
import type { Server } from '../../core/server'
import { addSignInPage, outsideURL, page, requireOn, Tickets } from './outside'

/** The browser takes the real route. The assertion is a ticket, where a real provider signs a document. */
export const registerSaml = (server: Server) => {
  const assertions = new Tickets()
  const attempts = new Tickets()
  const logoutURL = () => outsideURL(server, 'saml/logout')

  server.route('GET', '/_saml/authorize/:provider/:token', ({ params }) =>
    redirect(outsideURL(server, `saml/login?${new URLSearchParams({ RelayState: params.token })}`)),
  )

  addSignInPage(server, 'saml/login', 'SAML identity provider', (user, { query }) => {
    // The query still holds RelayState, so it travels on beside the response. After a refusal it
    // travels alone.
    if (user) query.set('SAMLResponse', assertions.issue(user))
    return redirect(`${server.url}/_saml/validate?${query}`)
  })

  server.route('GET', '/_saml/validate', ({ query }) => {
    const token = query.get('RelayState') ?? ''
    const user = assertions.redeem(query.get('SAMLResponse'))
    if (user) attempts.issue(user, token)
    // The browser goes home even without a user; no attempt is stored then, and the login with
    // this token fails with 403.
    return redirect(`${server.url}/home?${new URLSearchParams({ saml_idp_credentialToken: token })}`)
  })

  loginHandlers(server).add('saml', ({ credentialToken }) => {
    requireOn(server, 'SAML_Enable')
    return attempts.require(credentialToken)
  })

  server.method('samlLogout', function (provider) {
    this.requireUser()
    check(provider, 'string')
    return logoutURL()
  })

  server.route('GET', '/_saml/sloRedirect/:provider/', ({ query }) => {
    // Only the address that samlLogout returns is accepted, so the route cannot redirect anywhere
    // else.
    if (query.get('redirect') !== logoutURL()) throw new ServerError(400, 'Unknown logout address')
    return redirect(logoutURL())
  })

  server.route('GET', '/outside/saml/logout', () =>
    page(`<p>You are signed out of Example Corp.</p><a href="${server.url}/">Back to the chat</a>`),
  )
}
