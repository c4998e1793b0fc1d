/*
 * Plays a CAS server and its client side: the sign-in page returns with a ticket, the /_cas route
 * trades that for an attempt under the client's token, and the cas login handler redeems the
 * attempt.
 */
import { loginHandlers } from '../../chat/login'
import { redirect } from '../../core/replies'
import type { Server } from '../../core/server'
import { addSignInPage, requireOn, requireOwn, scriptPage, Tickets } from './outside'

export const registerCas = (server: Server) => {
  const tickets = new Tickets()
  const attempts = new Tickets()

  addSignInPage(server, 'cas/login', 'CAS server', (user, { query }) =>
    redirect(requireOwn(server, query.get('service')) + (user ? `?ticket=${tickets.issue(user)}` : '')),
  )

  server.route('GET', '/_cas/:token', ({ params, query }) => {
    const user = tickets.redeem(query.get('ticket'))
    if (user) attempts.issue(user, params.token)
    return scriptPage('close()')
  })

  loginHandlers(server).add('cas', ({ cas }) => {
    requireOn(server, 'CAS_enabled')
    // Object() turns a missing cas value into an empty object, so the login fails with the 403 of
    // require and not with a TypeError.
    return attempts.require(Object(cas).credentialToken)
  })
}
