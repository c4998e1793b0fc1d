import { ChatMessage, ChatSubscription } from '../foundation/collections'
import type { MessageRecord } from '../foundation/records'
import { getNumberConfig } from '../platform/config'
import { nonreactive, ReactiveVar } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { receiveMessages, storeMessages } from './upsertMessage'

const pageSize = getNumberConfig('roomListLimit', 50)
/** How many messages a room holds at the most. Beyond that, the end that the reader has left makes room. */
const capacity = 6 * pageSize

interface Page {
  messages?: MessageRecord[]
  unreadNotLoaded?: number
  firstUnread?: MessageRecord
  moreBefore?: boolean
  moreAfter?: boolean
}

/** Messages that no page brings back: the server doesn't have them. */
const isLocal = ({ temp, private: own }: MessageRecord) => temp || own
const fromServer = { temp: { $ne: true }, private: { $ne: true } }

const times = (messages: MessageRecord[]) => messages.map(({ ts }) => ts.getTime())

/** The stretch of a room's history that is here, and what the server holds on either side of it. */
class RoomHistory {
  readonly hasMore = new ReactiveVar(true)
  /** While newer messages are missing, live ones would stand behind a hole. */
  readonly hasMoreNext = new ReactiveVar(false)
  readonly isLoading = new ReactiveVar(false)
  readonly error = new ReactiveVar<unknown>(undefined)
  /** Unread messages older than what has been loaded, by the last page. */
  readonly unreadNotLoaded = new ReactiveVar(0)
  readonly firstUnread = new ReactiveVar<MessageRecord | undefined>(undefined)
  /** A message that somebody wants to see: the room's view brings it into sight. */
  readonly wanted = new ReactiveVar<{ _id: string } | undefined>(undefined)
  /**
   * The ends of the stretch, in ms, as the server's pages gave them. A record from elsewhere (a thread's parent, a
   * private notice, a message being sent) moves neither, or what lies between would never be asked for.
   */
  readonly #oldest = new ReactiveVar<number | undefined>(undefined)
  readonly #newest = new ReactiveVar<number | undefined>(undefined)
  readonly #rid: string
  /** Answers count only in the turn in which they were asked for. */
  #turn = 0

  constructor(rid: string) {
    this.#rid = rid
  }

  isEmpty() {
    return this.#oldest.get() === undefined && this.hasMore.get()
  }

  /** Selects the messages of the stretch, to be shown in one list. */
  selector() {
    const ends = [
      ...(this.hasMore.get() ? [{ ts: { $gte: new Date(this.#oldest.get() ?? 0) } }] : []),
      ...(this.hasMoreNext.get() ? [{ ts: { $lte: new Date(this.#newest.get() ?? 0) } }] : []),
    ]
    return { rid: this.#rid, _hidden: { $ne: true }, $and: ends }
  }

  /** Whether a message that has just come belongs to the stretch. */
  takes({ ts }: MessageRecord) {
    return !this.hasMoreNext.get() && (!this.hasMore.get() || ts.getTime() >= (this.#oldest.get() ?? 0))
  }

  async more(limit: number) {
    if (!this.hasMore.get() || this.isLoading.get()) return
    const oldest = this.#oldest.get()
    const subscription = ChatSubscription.findOne({ rid: this.#rid }, { reactive: false })
    // Two messages may share a moment, so the next page begins with the last one once more.
    const end = oldest === undefined ? undefined : new Date(oldest + 1)
    const asked = oldest === undefined ? limit : limit + 1
    await this.#load('loadHistory', [this.#rid, end, asked, subscription?.ls], (page, messages, store) => {
      store()
      this.unreadNotLoaded.set(page.unreadNotLoaded ?? 0)
      this.firstUnread.set(page.firstUnread)
      this.#oldest.set(Math.min(...times(messages), (oldest ?? Date.now()) - 1))
      this.hasMore.set(messages.length >= asked)
      if (this.#trim(1)) this.hasMoreNext.set(true)
    })
  }

  async next(limit: number) {
    const newest = this.#newest.get()
    if (!this.hasMoreNext.get() || this.isLoading.get() || newest === undefined) return
    await this.#load('loadNextMessages', [this.#rid, new Date(newest - 1), limit + 1], (_page, messages, store) => {
      store()
      this.#newest.set(Math.max(...times(messages), newest + 1))
      this.hasMoreNext.set(messages.length > limit)
      if (this.#trim(-1)) this.hasMore.set(true)
    })
  }

  /** Replaces the stretch by the one around a message. */
  async around(message: { _id: string; rid: string }, limit: number) {
    this.#turn++
    await this.#load('loadSurroundingMessages', [message, limit], (page, messages, store) => {
      if (messages.length === 0) return
      this.#forget()
      store()
      this.#oldest.set(Math.min(...times(messages)))
      this.#newest.set(Math.max(...times(messages)))
      this.hasMore.set(page.moreBefore ?? true)
      this.hasMoreNext.set(page.moreAfter ?? false)
      this.wanted.set({ _id: message._id })
    })
  }

  /** Brings what the room's events have missed: new messages, and edits and deletions among the newest ones. */
  async catchUp() {
    if (this.isEmpty()) return this.more(pageSize)
    if (this.hasMoreNext.get()) return
    const selector = { rid: this.#rid, _hidden: { $ne: true }, ...fromServer }
    const last = ChatMessage.findOne(selector, { sort: { ts: -1 }, reactive: false })
    const turn = this.#turn
    const [missed, { messages: newest = [] }] = await Promise.all([
      last ? realtime.call<MessageRecord[]>('loadMissedMessages', this.#rid, last.ts) : [],
      realtime.call<Page>('loadHistory', this.#rid, undefined, pageSize),
    ])
    const received = await receiveMessages([...(missed || []), ...newest])
    if (turn !== this.#turn) return
    storeMessages(received)
    // What the newest page lacks has been deleted.
    const from = newest.length < pageSize ? 0 : Math.min(...times(newest))
    const present = received.map(({ _id }) => _id)
    if (last) {
      ChatMessage.remove({ ...selector, _id: { $nin: present }, ts: { $gte: new Date(from), $lte: last.ts } })
    }
  }

  clear() {
    this.#turn++
    this.#forget()
    this.#oldest.set(undefined)
    this.#newest.set(undefined)
    this.hasMore.set(true)
    this.hasMoreNext.set(false)
    this.isLoading.set(false)
    this.error.set(undefined)
  }

  /** Applies a page in one step, `store` included, which puts its messages where they are shown. */
  async #load(
    method: string,
    args: unknown[],
    apply: (page: Page, messages: MessageRecord[], store: () => void) => void,
  ) {
    const turn = this.#turn
    this.isLoading.set(true)
    this.error.set(undefined)
    try {
      const page = await realtime.call<Page>(method, ...args)
      const messages = page.messages ?? []
      const received = await receiveMessages(messages)
      if (turn !== this.#turn) return
      apply(page, messages, () => storeMessages(received))
    } catch (error) {
      if (turn === this.#turn) this.error.set(error)
    } finally {
      if (turn === this.#turn) this.isLoading.set(false)
    }
  }

  #forget() {
    ChatMessage.remove({ rid: this.#rid, ...fromServer })
  }

  /** Drops what is too much after a page: of the newest messages (1) or the oldest (-1), since the reader left them. */
  #trim(order: 1 | -1) {
    const rows = ChatMessage.find(this.selector(), { sort: { ts: order }, reactive: false }).fetch()
    const edge = rows[capacity - 1]
    if (!edge || rows.length === capacity) return false
    const end = order === 1 ? this.#newest : this.#oldest
    end.set(edge.ts.getTime())
    const gone = rows.slice(capacity).filter((message) => !isLocal(message))
    ChatMessage.remove({ _id: { $in: gone.map(({ _id }) => _id) } })
    return true
  }
}

const histories = new Map<string, RoomHistory>()

/** Brings the history of the open rooms, page by page in either direction, or around one message. */
export const RoomHistoryManager = {
  getRoom(rid: string) {
    const known = histories.get(rid)
    if (known) return known
    const history = new RoomHistory(rid)
    histories.set(rid, history)
    return history
  },

  getMore: (rid: string, limit = pageSize) => nonreactive(() => RoomHistoryManager.getRoom(rid).more(limit)),

  getMoreNext: (rid: string, limit = pageSize) => nonreactive(() => RoomHistoryManager.getRoom(rid).next(limit)),

  getMoreIfIsEmpty: (rid: string) =>
    nonreactive(() => {
      if (RoomHistoryManager.getRoom(rid).isEmpty()) RoomHistoryManager.getMore(rid)
    }),

  /** Shows a message where it stands, loading the page around it unless it is here. */
  getSurroundingMessages: (message: { _id: string; rid: string }, limit = pageSize) =>
    nonreactive(() => {
      const history = RoomHistoryManager.getRoom(message.rid)
      const isHere = ChatMessage.findOne({ ...history.selector(), _id: message._id })
      return isHere ? history.wanted.set({ _id: message._id }) : history.around(message, limit)
    }),

  hasMore: (rid: string) => RoomHistoryManager.getRoom(rid).hasMore.get(),
  hasMoreNext: (rid: string) => RoomHistoryManager.getRoom(rid).hasMoreNext.get(),
  isLoading: (rid: string) => RoomHistoryManager.getRoom(rid).isLoading.get(),

  /** Forgets a room's messages, those included that only this page knows. */
  clear(rid: string) {
    histories.get(rid)?.clear()
    ChatMessage.remove({ rid })
  },
}
