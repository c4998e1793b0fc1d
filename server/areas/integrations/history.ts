import type { HistoryEvent } from '../../../client/integrations/records'
import { equal } from '../../../client/platform/store/values'
import { check } from '../../core/check'
import { invalid } from '../../core/errors'
import { paged } from '../../core/paging'
import type { Server } from '../../core/server'
import { callWebhook } from './calling'
import { type Call, calls, requireWebhook } from './tables'

const entryOf = ({ integrationId, ...entry }: Call) => entry

export const registerHistory = (server: Server) => {
  const tell = (id: string, event: HistoryEvent) => server.emit('integrationHistory', id, event)

  server.stream('integrationHistory', { listen: (caller, id) => requireWebhook(server, caller, id, 'outgoing') })

  calls(server).onChange((action, call, before) => {
    if (action === 'inserted') tell(call.integrationId, { type: action, data: entryOf(call) })
    if (action !== 'updated') return
    const changed = Object.entries(call).filter(([name, value]) => !equal(value, before?.[name as keyof Call]))
    tell(call.integrationId, { type: action, id: call._id, diff: Object.fromEntries(changed) })
  })

  server.rest('GET', 'integrations.history', (request) => {
    const { _id } = requireWebhook(server, request, request.query.get('id'), 'outgoing')
    return paged(request, 'history', calls(server).find({ integrationId: _id }).map(entryOf), { _updatedAt: -1 })
  })

  server.method('replayOutgoingIntegration', function (which) {
    check(which, 'object')
    check(which.historyId, 'string')
    const webhook = requireWebhook(server, this, which.integrationId, 'outgoing')
    const call = calls(server).findOne({ _id: which.historyId, integrationId: webhook._id })
    if (!call) throw invalid('integration-history')
    callWebhook(server, webhook, call.data)
  })

  server.method('clearIntegrationHistory', function (id) {
    const { _id } = requireWebhook(server, this, id, 'outgoing')
    calls(server).remove({ integrationId: _id })
    tell(_id, { type: 'removed' })
  })
}
