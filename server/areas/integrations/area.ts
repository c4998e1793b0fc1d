import { type Kind, permissionsOf } from '../../../client/integrations/records'
import { randomId } from '../../../client/platform/random'
import type { Caller } from '../../core/caller'
import { notAllowed, ServerError } from '../../core/errors'
import { paged } from '../../core/paging'
import { json } from '../../core/replies'
import type { Server } from '../../core/server'
import { stopper } from './calling'
import { checkedIncoming, checkedOutgoing } from './checks'
import { registerHistory } from './history'
import { postPayload, requirePoster, roomsOf } from './posting'
import { calls, mayManage, requireWebhook, type Webhook, webhooks } from './tables'
import { watchEvents } from './triggers'

export { hints, sample } from './sample'

export const permissions = {
  'manage-incoming-integrations': ['admin'],
  'manage-outgoing-integrations': ['admin'],
  'manage-own-incoming-integrations': ['admin'],
  'manage-own-outgoing-integrations': ['admin'],
}

const requireManager = (caller: Caller, ...kinds: Kind[]) => {
  const user = caller.requireUser()
  const sufficient = kinds.flatMap((kind) => Object.values(permissionsOf(kind)))
  if (!sufficient.some((permission) => caller.hasPermission(permission))) throw notAllowed()
  return user
}

const registerMethods = (server: Server, name: Capitalize<Kind>, checked: typeof checkedIncoming) => {
  const kind = name.toLowerCase() as Kind

  server.method(`add${name}Integration`, function (sent) {
    const { _id, username } = requireManager(this, kind)
    const made = { type: `webhook-${kind}`, _createdAt: new Date(), _createdBy: { _id, username } }
    // An outgoing webhook brings its own token.
    return webhooks(server).insert({ token: randomId(48), ...checked(server, this, sent), ...made } as Webhook)
  })

  server.method(`update${name}Integration`, function (id, sent) {
    webhooks(server).update(requireWebhook(server, this, id, kind)._id, { $set: checked(server, this, sent) })
  })

  server.method(`delete${name}Integration`, function (id) {
    const { _id } = requireWebhook(server, this, id, kind)
    webhooks(server).remove(_id)
    calls(server).remove({ integrationId: _id })
  })
}

export const register = (server: Server) => {
  registerMethods(server, 'Incoming', checkedIncoming)
  registerMethods(server, 'Outgoing', checkedOutgoing)
  registerHistory(server)
  watchEvents(server)
  server.hooks.on('stopping', () => stopper(server).abort())

  server.rest('GET', 'integrations.list', (request) => {
    requireManager(request, 'incoming', 'outgoing')
    const visible = webhooks(server)
      .find()
      .filter((webhook) => mayManage(request, webhook))
    return paged(request, 'integrations', visible, { _createdAt: -1 })
  })

  server.rest('GET', 'integrations.get', (request) => ({
    integration: requireWebhook(server, request, request.query.get('integrationId')),
  }))

  server.rest('POST', '/hooks/:id/:token', ({ params: { id, token }, body }) => {
    const webhook = webhooks(server).findOne({ _id: id, token, type: 'webhook-incoming' })
    if (!webhook) throw new ServerError(404, 'Invalid integration id or token')
    if (!webhook.enabled) throw new ServerError(403, 'The integration is disabled')
    const poster = requirePoster(server, webhook.username)
    postPayload(server, webhook, poster, roomsOf(server, poster, webhook.channel), body)
  })

  // Plays the outside system that the sample's outgoing webhook calls.
  server.route('POST', '/outside/echo', ({ body }) => json({ text: `${body.user_name} said: ${body.text}` }))
}
