import { followRecord } from '../../foundation/data/followRecord'
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { Streamer } from '../../foundation/network/streams'
import { oneAtATime, type Pager, pager } from '../../platform/requests'
import { call } from '../../shell/call'
import { confirm } from '../../shell/overlays/confirm'
import { toast } from '../../shell/overlays/toasts'
import { fetchIntegration, leaveIfMissing } from '../fetchIntegration'
import type { HistoryEntry, HistoryEvent } from '../records'

const integrationHistoryStreamer = new Streamer('integrationHistory')

const updatedAt = (entry: HistoryEntry) => new Date(entry._updatedAt).getTime()

/** The calls of an outgoing webhook, kept current for as long as the screen lasts. */
export const createHistory = (id: string) => {
  const pages: Pager<HistoryEntry> = pager(async (paged) => {
    if (!paged) await fetchIntegration('outgoing', id)
    const held = pages.rows.find().map(({ _id }) => _id)
    // Entries that came in live have moved the older ones down the server's list.
    const query = paged ? { id, count: 25, offset: held.length } : { id, count: Math.max(25, held.length), offset: 0 }
    const page = await APIClient.v1.get('integrations.history', query)
    // A cut may have hidden that they were removed.
    if (!paged) pages.rows.remove({ _id: { $in: held, $nin: page.history.map(({ _id }) => _id) } })
    return { rows: page.history, total: page.total }
  })
  leaveIfMissing(pages.error)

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

  if (id) followRecord(integrationHistoryStreamer, id, follow, pages.reload)

  const clear = async () => {
    if (!(await confirm({ text: t('clear_history') }))) return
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
