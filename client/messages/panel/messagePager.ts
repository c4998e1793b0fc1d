import { onCleanup } from 'solid-js'
import { CachedCollectionManager } from '../../foundation/data/cachedCollections'
import { checkMessage, passing } from '../../foundation/data/checks'
import { ChatMessage } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { APIClient } from '../../foundation/network/rest'
import { autorun, computed, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { latest } from '../../platform/requests'
import { Collection } from '../../platform/store/collection'
import { compileSelector, type Selector } from '../../platform/store/selector'
import { decryptLater } from '../../rooms/history/decryptLater'
import { storeMessages } from '../../rooms/history/upsertMessage'
import { watchMessages } from '../../rooms/history/watchMessages'
import { receiveChanged } from './receiveChanged'

/** The first `limit` messages are wanted. The first `skip` of them are here already, and may be left out. */
interface Range {
  skip: number
  limit: number
}

interface Page {
  messages: MessageRecord[]
  /** Without it, a page that isn't full is the last. */
  total?: number
}

interface Options {
  rid: string
  load(range: Range): Promise<Page>
  /** Which of the room's new and changed messages belong in the list. Reactive: a change starts the list over. */
  selector(): Selector
  /** Also lists the matching messages that the room has loaded, without waiting for the server. */
  includeLoaded?: boolean
  /** Newest first by this field; "ts" unless given. */
  sortBy?: 'ts' | 'tlm'
  pageSize?: number
}

/** These endpoints take no offset, and always return the list from its start. */
type ListEndpoint =
  | 'chat.getDiscussions'
  | 'chat.getMentionedMessages'
  | 'chat.getPinnedMessages'
  | 'chat.getSnippetedMessages'
  | 'chat.getStarredMessages'

declare module '../../foundation/network/rest' {
  interface Endpoints extends Record<`GET v1/${ListEndpoint}`, Page> {}
}

/** A `load` for one of them. */
export const fromEndpoint =
  (endpoint: ListEndpoint, roomId: string) =>
  ({ limit }: Range) =>
    APIClient.v1.get(endpoint, { roomId, count: limit })

/** Some of an open room's messages, loaded page by page and kept current for as long as the calling screen lives. */
export const messagePager = ({ rid, load, selector, includeLoaded, sortBy = 'ts', pageSize = 50 }: Options) => {
  const rows = new Collection<MessageRecord>()
  /** How many messages the server has been asked for successfully. */
  const loaded = new ReactiveVar(0)
  const ended = new ReactiveVar(false)
  const total = new ReactiveVar<number | undefined>(undefined)
  const error = new ReactiveVar<unknown>(undefined)
  const wanted = () => ({ ...selector(), rid, _hidden: { $ne: true } })
  const matches = computed(() => compileSelector(wanted()))
  /** Events since the running request was sent. They are applied again after its reply, which may be older. */
  let events: (() => void)[] = []
  let failed: Range | undefined

  const request = latest(async (range: Range) => {
    const page = await load(range)
    const sent = passing(checkMessage, page.messages)
    return { ...page, sent, changed: await receiveChanged(sent, rows) }
  })

  const fetchRange = async (range: Range) => {
    events = []
    failed = undefined
    error.set(undefined)
    try {
      const page = await request.run(range)
      // The reply is the whole list, so rows missing from it were removed while disconnected.
      if (range.skip === 0 && loaded.get() > 0) {
        rows.remove({ _id: { $nin: page.sent.map(({ _id }) => _id) }, temp: { $ne: true }, private: { $ne: true } })
      }
      storeMessages(page.changed, rows)
      for (const event of events) event()
      loaded.set(range.limit)
      total.set(page.total)
      ended.set(
        typeof page.total !== 'number' ? page.messages.length < range.limit - range.skip : page.total <= range.limit,
      )
    } catch (reason) {
      failed = range
      error.set(reason)
    }
  }

  const reload = () => fetchRange({ skip: 0, limit: loaded.get() || pageSize })

  const apply = (event: () => void) => {
    if (request.running()) events.push(event)
    event()
  }

  const update = (message: MessageRecord) => {
    const row = rows.findOne(message._id, { reactive: false })
    // The server may list more than the selector knows of, such as mentions of a group. Those rows stay.
    if (matches()(message) || (row && !matches()(row))) storeMessages([message], rows)
    else rows.remove(message._id)
  }

  watchMessages(rid, {
    changed: (message) => apply(() => update(message)),
    deleted: (gone) => apply(() => rows.remove(gone)),
  })
  onCleanup(CachedCollectionManager.onReconnect(reload))
  decryptLater(rows)

  autorun(() => {
    const inRoom = ChatMessage.find(wanted())
    nonreactive(() => {
      loaded.set(0)
      reload()
      if (!includeLoaded) return
      const store = (message: MessageRecord) => storeMessages([message], rows)
      // Only a refused message is gone: a jump empties the room without deleting anything.
      const removed = ({ _id }: MessageRecord) => rows.remove({ _id, temp: true })
      inRoom.observe({ added: store, changed: store, removed })
    })
  })

  return {
    rid,
    rows,
    /** The rows to show, in their order. */
    messages: () =>
      rows.find({}, { sort: { [sortBy]: -1 }, limit: ended.get() ? undefined : loaded.get() || pageSize }).fetch(),
    /** Loads the next page, unless one is under way or there is none; after an error, tries again. */
    more: () =>
      nonreactive(async () => {
        if (request.running() || (ended.get() && !failed)) return
        await fetchRange(failed ?? { skip: loaded.get(), limit: loaded.get() + pageSize })
      }),
    reload,
    query: selector,
    loading: request.running,
    error: () => error.get(),
    ended: () => ended.get(),
    total: () => total.get(),
  }
}

export type MessagePager = ReturnType<typeof messagePager>
