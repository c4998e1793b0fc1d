/*
 * Keeps the registered OAuth applications of a server in a table, lets permitted users manage
 * them, and handles the answer from the consent page. Managing them takes 'manage-oauth-apps',
 * while the lookup by client id needs just a login. The consent route checks login, application,
 * redirect address and form values in that order, and records the consent only after all four have
 * passed.
 */
import type { OAuthAppRecord } from '../../client/admin/oauth/names'
import { randomId } from '../../client/platform/random'
import { perServer } from '../core/area'
import { check } from '../core/check'
import { invalid, ServerError } from '../core/errors'
import { redirect } from '../core/replies'
import type { Server } from '../core/server'
import { Table } from '../core/table'
import { ago, day } from '../sample/time'

export const permissions = {
  'manage-oauth-apps': ['admin'],
}

export const oauthApps = perServer(() => new Table<OAuthAppRecord>())

/**
 * Made once, when an application is added. `updateOAuthApp` sets only what `checkedFields`
 * returns, so the id and the secret survive an edit.
 */
const newCredentials = () => ({ clientId: randomId(), clientSecret: randomId(43) })

/**
 * Returns three known fields and drops the rest, so a caller cannot set `clientId` or `_createdBy`
 * through the form. Addresses are split at white space: one is stored as a string, two or more as
 * an array.
 */
const checkedFields = (application: unknown) => {
  check(application, 'object')
  const { name, active, redirectUri } = application
  check(name, 'string')
  check(active, 'boolean')
  check(redirectUri, 'string')
  const addresses = redirectUri.split(/\s+/).filter(Boolean)
  if (!name.trim()) throw invalid('name')
  // The test for length is needed because `every` is true for an empty list.
  if (addresses.length === 0 || !addresses.every((address) => URL.canParse(address))) {
    throw invalid('redirect-address')
  }
  return { name, active, redirectUri: addresses.length > 1 ? addresses : addresses[0] }
}

export const register = (server: Server) => {
  const apps = oauthApps(server)

  const requireApp = (field: '_id' | 'clientId', value: unknown) => {
    check(value, 'string')
    const app = apps.findOne({ [field]: value })
    if (!app) throw new ServerError('error-application-not-found', 'Application not found')
    return app
  }

  server.rest('GET', 'oauth-apps.list', (request) => {
    request.requirePermission('manage-oauth-apps')
    return { oauthApps: apps.find() }
  })

  server.rest('GET', 'oauth-apps.get', (request) => {
    request.requireUser()
    // The consent page asks for any user, who must not learn the secret.
    if (request.query.has('clientId')) {
      const { _id, name, clientId } = requireApp('clientId', request.query.get('clientId'))
      return { oauthApp: { _id, name, clientId } }
    }
    request.requirePermission('manage-oauth-apps')
    return { oauthApp: requireApp('_id', request.query.get('appId')) }
  })

  server.method('addOAuthApp', function (application) {
    const { username } = this.requirePermission('manage-oauth-apps')
    const made = { _createdAt: new Date(), _createdBy: { username } }
    return apps.insert({ ...checkedFields(application), ...newCredentials(), ...made })
  })

  server.method('updateOAuthApp', function (id, application) {
    this.requirePermission('manage-oauth-apps')
    apps.update(requireApp('_id', id)._id, { $set: checkedFields(application) })
  })

  server.method('deleteOAuthApp', function (id) {
    this.requirePermission('manage-oauth-apps')
    apps.remove(requireApp('_id', id)._id)
  })

  // The code is worth nothing: no outside application runs here that could trade it for a token.
  server.route('POST', '/oauth/authorize', ({ body, query }) => {
    const login = server.credentials.find(String(body.token))
    if (!login) throw new ServerError(401, 'You must be logged in to do this.')
    // An inactive application is treated like an unknown one.
    const app = apps.findOne({ clientId: String(body.client_id), active: true })
    if (!app) return redirect(`${server.url}/oauth/error/404`)
    // `flat` turns the stored string or array into one list. The address sent must equal a stored
    // one exactly; up to here, failures lead to the server's own error pages and not to the
    // address from the request.
    const address = [app.redirectUri].flat().find((known) => known === body.redirect_uri)
    if (!address) return redirect(`${server.url}/oauth/error/invalid_redirect_uri`)
    if (body.allow !== 'yes' || body.response_type !== 'code') throw new ServerError(400, 'Invalid request')

    // `$addToSet` keeps the client id once, however often the user agrees.
    server.data.users.update(login.userId, { $addToSet: { 'oauth.authorizedClients': app.clientId } })
    // Going through `URL` keeps query parameters that the stored address already has. `state` is
    // read from the query, not the form body, and handed back unchanged.
    const target = new URL(address)
    target.searchParams.set('code', randomId(40))
    if (query.has('state')) target.searchParams.set('state', query.get('state')!)
    return redirect(target.href)
  })
}

export const sample = (server: Server) => {
  oauthApps(server).insert({
    name: 'Team wiki',
    active: true,
    redirectUri: `${server.url}/home`,
    ...newCredentials(),
    _createdAt: ago(40 * day),
    _createdBy: { username: 'admin' },
  })
}

export const hints = (server: Server) =>
  oauthApps(server)
    .find()
    .map(
      ({ clientId, redirectUri }) =>
        `A consent page     ${server.url}/oauth/authorize?client_id=${clientId}&redirect_uri=${redirectUri}`,
    )
