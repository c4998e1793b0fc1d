import { followRecord } from '../../foundation/data/followRecord'
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { Streamer } from '../../foundation/network/streams'
import { oneAtATime, type Pager, pager } from '../../platform/requests'
import { call } from '../../shell/call'
import { toast } from '../../shell/overlays/toasts'
import { outgoingLoader } from '../getIntegration'
import type { HistoryEntry, HistoryEvent } from '../records'

const integrationHistoryStreamer = new Streamer('integrationHistory')

const updatedAt = (entry: HistoryEntry) => new Date(entry._updatedAt).getTime()

/** The calls of an outgoing webhook, kept current for as long as the screen lasts. */
export const createHistory = (id: string) => {
  const found = outgoingLoader()(id)
  const pages: Pager<HistoryEntry> = pager(async (paged) => {
    await found
    // Entries that came in live have moved the older ones down the server's list.
    const offset = paged && pages.rows.find().count()
    const query = { id, count: 25, offset }
    const page = await APIClient.v1.get('integrations.history', query)
    return { rows: page.history, total: page.total }
  })

  const empty = () => {
    pages.rows.remove({})
    // The page that is on its way may hold what has just been removed.
    if (pages.loading()) pages.reload()
  }

  const follow = (event: HistoryEvent) => {
    if (event.type === 'inserted' && !pages.rows.findOne(event.data._id)) pages.rows.insert(event.data)
    else if (event.type === 'updated') pages.rows.update(event.id, { $set: event.diff })
    else if (event.type === 'removed') empty()
  }

  const reloadAfterCut = () => {
    pages.rows.remove({})
    pages.reload()
  }
  if (id) followRecord(integrationHistoryStreamer, id, follow, reloadAfterCut)

  const clear = async () => {
    await call('clearIntegrationHistory', id)
    toast.success(t('Integration_History_Cleared'))
    empty()
  }

  return {
    pages,
    entries: () =>
      pages.rows
        .find()
        .fetch()
        .toSorted((a, b) => updatedAt(b) - updatedAt(a)),
    // `call` has told the user of a failure.
    clear: oneAtATime(() => clear().catch(() => {})),
    replay: (historyId: string) => call('replayOutgoingIntegration', { integrationId: id, historyId }).catch(() => {}),
  }
}
