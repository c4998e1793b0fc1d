import { ChatMessage, ChatSubscription } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { getNumberConfig } from '../../platform/config'
import type { MethodArgs } from '../../platform/methods'
import { nonreactive, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import type { HistoryPage } from '../names'
import { receiveMessages, storeMessages } from './upsertMessage'
import { tellWatchers } from './watchMessages'

const pageSize = getNumberConfig('roomListLimit', 50)
/** How many messages a room holds at the most. Beyond that, the end that the reader has left makes room. */
const capacity = 4 * pageSize

/** Messages that no page brings back: the server doesn't have them. */
const isLocal = ({ temp, private: own }: MessageRecord) => temp || own
const fromServer = { temp: { $ne: true }, private: { $ne: true } }

const times = (messages: MessageRecord[]) => messages.map(({ ts }) => ts.getTime())

const isHere = (id: string) => ChatMessage.findOne(id, { reactive: false }) !== undefined

/** The stretch of a room's history that is here, and what the server holds on either side of it. */
class RoomHistory {
  readonly hasMore = new ReactiveVar(true)
  /** While newer messages are missing, live ones would stand behind a hole. */
  readonly hasMoreNext = new ReactiveVar(false)
  readonly isLoading = new ReactiveVar(false)
  readonly error = new ReactiveVar<unknown>(undefined)
  /** How many unread messages are older than the stretch, and the first of them if it is known. */
  readonly unreadNotLoaded = new ReactiveVar(0)
  readonly firstUnread = new ReactiveVar<MessageRecord | undefined>(undefined)
  /** A message that somebody wants to see: the room's view brings it into sight, and then forgets it. */
  readonly wanted = new ReactiveVar<{ _id: string } | undefined>(undefined)
  /** Whether the reader is where the talk goes on, and not further up. */
  isFollowed = true
  /**
   * The ends of the stretch, in ms, as the server's pages gave them. A record from elsewhere (a thread's parent, a
   * private notice, a message being sent) moves neither, or what lies between would never be asked for.
   */
  readonly #oldest = new ReactiveVar<number | undefined>(undefined)
  readonly #newest = new ReactiveVar<number | undefined>(undefined)
  readonly #rid: string
  /** Answers count only in the turn in which they were asked for. */
  #turn = 0
  /** What the room's events have told since each of the requests was made that are still under way. */
  readonly #news = new Set<(() => void)[]>()
  #isAsleep = false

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

  /**
   * Makes a change of which an event has told. If an answer is on its way, it is made once more after that, which may
   * have left the server before the event did.
   */
  change<R>(make: () => R) {
    for (const news of this.#news) news.push(make)
    return make()
  }

  /** Takes in a message that has just come or changed, unless it stands beyond the stretch: it then comes with its page. */
  async receive(message: MessageRecord) {
    const turn = this.#turn
    const received = await receiveMessages([message])
    for (const record of received) tellWatchers(this.#rid, (watcher) => watcher.changed?.(record))
    if (turn !== this.#turn || (!isHere(message._id) && !this.#reaches(message))) return false
    storeMessages(received)
    this.#makeRoom()
    return true
  }

  async more(limit: number) {
    if (!this.hasMore.get() || this.isLoading.get()) return
    const oldest = this.#oldest.get()
    // Two messages may share a moment, so the next page begins with the last one once more.
    const [end, asked] = oldest === undefined ? [undefined, limit] : [new Date(oldest + 1), limit + 1]
    await this.#load('loadHistory', [this.#rid, end, asked, this.#lastRead()], (messages, page) => {
      this.unreadNotLoaded.set(page.unreadNotLoaded ?? 0)
      this.firstUnread.set(page.firstUnread)
      this.#oldest.set(Math.min(...times(messages), (oldest ?? Number.POSITIVE_INFINITY) - 1))
      this.hasMore.set(messages.length >= asked)
      this.#trim(1)
    })
  }

  /** Begins anew at the newest messages. What is being sent stays in sight. */
  async recent() {
    this.clear()
    ChatMessage.remove({ rid: this.#rid, ...fromServer })
    await this.more(pageSize)
  }

  async next(limit: number) {
    const newest = this.#newest.get()
    if (!this.hasMoreNext.get() || this.isLoading.get() || newest === undefined) return
    await this.#load('loadNextMessages', [this.#rid, new Date(newest - 1), limit + 1], (messages) => {
      this.#newest.set(Math.max(...times(messages), newest + 1))
      this.hasMoreNext.set(messages.length > limit)
      this.#trim(-1)
    })
  }

  /** Replaces the stretch by the one around a message, if there is such a message. */
  async around(message: { _id: string; rid: string }, limit: number) {
    this.#turn++
    await this.#load('loadSurroundingMessages', [message, limit], (messages, page) => {
      if (messages.length === 0) return
      const present = messages.map(({ _id }) => _id)
      ChatMessage.remove({ rid: this.#rid, ...fromServer, _id: { $nin: present } })
      this.#oldest.set(Math.min(...times(messages)))
      this.#newest.set(Math.max(...times(messages)))
      this.hasMore.set(page.moreBefore ?? true)
      this.hasMoreNext.set(page.moreAfter ?? false)
      const lastRead = this.#lastRead()
      if (messages.some(({ ts }) => lastRead && ts <= lastRead)) this.unreadNotLoaded.set(0)
      this.wanted.set({ _id: message._id })
    })
    if (this.isEmpty() && !this.error.get()) await this.more(pageSize)
  }

  /** Brings what the room's events have missed: new messages, and edits and deletions among the newest ones. */
  async catchUp() {
    if (this.isEmpty()) return this.more(pageSize)
    if (this.hasMoreNext.get()) return
    const selector = { rid: this.#rid, _hidden: { $ne: true }, ...fromServer }
    const last = ChatMessage.findOne(selector, { sort: { ts: -1 }, reactive: false })
    const turn = this.#turn
    await this.#ask(async (repeatNews) => {
      const [missed, { messages: newest = [] }] = await Promise.all([
        last ? realtime.call('loadMissedMessages', this.#rid, last.ts) : [],
        realtime.call('loadHistory', this.#rid, undefined, pageSize),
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
      repeatNews()
      this.#makeRoom()
    })
  }

  /**
   * Out of sight, what stands around the first message in sight is enough to come back to: the fewer there are, the
   * sooner they are on the screen.
   */
  sleep(top: string | undefined) {
    this.#isAsleep = true
    const first = ChatMessage.findOne(top, { reactive: false })
    if (!first) return
    const below = ChatMessage.find({ ...this.selector(), ts: { $gte: first.ts } }, { reactive: false }).count()
    const nearby = Math.ceil(pageSize / 2)
    this.#trim(-1, Math.max(pageSize, below + nearby))
    this.#trim(1, 3 * nearby)
  }

  wake() {
    this.#isAsleep = false
  }

  /** Nothing in the room is unread any more. */
  read() {
    this.unreadNotLoaded.set(0)
    this.firstUnread.set(undefined)
  }

  clear() {
    this.#turn++
    this.#oldest.set(undefined)
    this.#newest.set(undefined)
    this.hasMore.set(true)
    this.hasMoreNext.set(false)
    this.isLoading.set(false)
    this.error.set(undefined)
    this.wanted.set(undefined)
    this.isFollowed = true
    this.#isAsleep = false
  }

  /** Whether the stretch goes as far as a message that has just come. */
  #reaches({ ts }: MessageRecord) {
    return !this.hasMoreNext.get() && (!this.hasMore.get() || ts.getTime() >= (this.#oldest.get() ?? 0))
  }

  #lastRead() {
    return ChatSubscription.findOne({ rid: this.#rid }, { reactive: false })?.ls
  }

  /** Does something that waits for the server, and can then repeat what events have told in the meantime. */
  async #ask(work: (repeatNews: () => void) => Promise<void>) {
    const news: (() => void)[] = []
    this.#news.add(news)
    try {
      await work(() => {
        for (const make of news) make()
      })
    } finally {
      this.#news.delete(news)
    }
  }

  /** Stores a page, and makes of it what `apply` does, in one step. */
  async #load<Name extends 'loadHistory' | 'loadNextMessages' | 'loadSurroundingMessages'>(
    method: Name,
    args: MethodArgs<Name>,
    apply: (messages: MessageRecord[], page: HistoryPage) => void,
  ) {
    const turn = this.#turn
    this.isLoading.set(true)
    this.error.set(undefined)
    try {
      await this.#ask(async (repeatNews) => {
        // A broken connection makes it late, no more.
        const page = ((await realtime.apply(method, args, { repeatable: true })) || {}) as HistoryPage
        const messages = page.messages ?? []
        const received = await receiveMessages(messages)
        if (turn !== this.#turn) return
        storeMessages(received)
        apply(messages, page)
        repeatNews()
      })
    } catch (error) {
      if (turn === this.#turn) this.error.set(error)
    } finally {
      if (turn === this.#turn) this.isLoading.set(false)
    }
  }

  /** A room may stay open all day, and messages go on coming. */
  #makeRoom() {
    if (this.isFollowed) this.#trim(-1, this.#isAsleep ? pageSize : capacity)
    else this.#trim(1)
  }

  /** Drops what is too much, from the end that the reader has left: the newest messages (1) or the oldest ones (-1). */
  #trim(order: 1 | -1, most = capacity) {
    const rows = ChatMessage.find(this.selector(), { sort: { ts: order }, reactive: false }).fetch()
    if (rows.length <= most) return
    const edge = rows[most - 1]!.ts.getTime()
    const gone = rows.slice(most).filter((message) => !isLocal(message))
    if (order === 1) {
      this.#newest.set(edge)
      this.hasMoreNext.set(true)
    } else {
      this.#oldest.set(edge)
      this.hasMore.set(true)
      const lastRead = this.#lastRead()
      const unread = gone.filter(({ ts }) => lastRead && ts > lastRead)
      this.unreadNotLoaded.set(this.unreadNotLoaded.get() + unread.length)
      if (!this.firstUnread.get()) this.firstUnread.set(unread.at(-1))
    }
    ChatMessage.remove({ _id: { $in: gone.map(({ _id }) => _id) } })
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
      const isShown = ChatMessage.findOne({ ...history.selector(), _id: message._id })
      return isShown ? history.wanted.set({ _id: message._id }) : history.around(message, limit)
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
