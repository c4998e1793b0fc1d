import { checkMessage, passing } from '../../foundation/data/checks'
import { ChatMessage, ChatSubscription } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { getNumberConfig } from '../../platform/config'
import type { MethodArgs } from '../../platform/methods'
import { Dependency, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { retry } from '../../platform/retry'
import type { Selector } from '../../platform/store/selector'
import type { HistoryPage } from '../names'
import { countBefore } from './byTime'
import { reload } from './reload'
import { receiveMessages, storeMessages } from './upsertMessage'
import { notifyWatchers } from './watchMessages'

const pageSize = getNumberConfig('roomListLimit', 50)

/** Excludes local-only messages, which the server never returns. */
const fromServer = { temp: { $ne: true }, private: { $ne: true } }

const times = (messages: MessageRecord[]) => messages.map(({ ts }) => ts.getTime())

const never = Number.POSITIVE_INFINITY

const isHere = (id: string) => ChatMessage.findOne(id, { reactive: false }) !== undefined

interface Wanted {
  _id: string
  /** Whether the next one will do, if the list leaves this one out. */
  orNext?: boolean
}

/** The loaded range of a room's history, and whether the server has more on either side. */
class RoomHistory {
  readonly hasMore = new ReactiveVar(true)
  /** While true, live messages are not appended: that would leave a gap. */
  readonly hasMoreNext = new ReactiveVar(false)
  readonly isLoading = new ReactiveVar(false)
  readonly error = new ReactiveVar<unknown>(undefined)
  /** How many unread messages are older than the loaded range, and the first of them if known. */
  readonly unreadNotLoaded = new ReactiveVar(0)
  readonly firstUnread = new ReactiveVar<MessageRecord | undefined>(undefined)
  /** The message to jump to. The room's view scrolls to it and then clears this. */
  readonly wanted = new ReactiveVar<Wanted | undefined>(undefined)
  /**
   * The bounds of the loaded range in ms, set only by history pages: nothing is missing between them. Other records (a
   * live message, a thread's parent, a private notice) must not move them, or a gap would never be fetched.
   */
  readonly #oldest = new ReactiveVar<number | undefined>(undefined)
  readonly #newest = new ReactiveVar<number | undefined>(undefined)
  /** Changes once all that was missed while disconnected is here. */
  readonly caughtUp = new Dependency()
  readonly #rid: string
  /** Replies to requests from an earlier generation are dropped. */
  #generation = 0
  /** For each pending request, the changes that room events have made since it was sent. */
  readonly #replays = new Set<(() => void)[]>()
  /** How often the room has been cleared. */
  #clears = 0
  /** Incremented when the range is replaced or a catch-up starts, which cancels any earlier catch-up. */
  #catchUps = 0
  /** Ids that a slow reply or decryption must not restore. */
  readonly #deleted = new Set<string>()

  constructor(rid: string) {
    this.#rid = rid
  }

  isEmpty() {
    return this.#oldest.get() === undefined && this.hasMore.get()
  }

  /** Whether the server refused the history or replied without messages. */
  isBlank() {
    return this.error.get() !== undefined || this.#newest.get() === 0
  }

  /** Whether no message is missing between that date and the loaded range. */
  reachesBackTo(date: Date) {
    return this.#ends().from <= date.getTime()
  }

  /** Selects the messages in the loaded range. */
  selector() {
    const { from, to } = this.#ends()
    const ends = [...(from > 0 ? [{ $gte: new Date(from) }] : []), ...(to < never ? [{ $lte: new Date(to) }] : [])]
    return { rid: this.#rid, _hidden: { $ne: true }, $and: ends.map((ts) => ({ ts })) }
  }

  /** Like `selector`, but by binary search in a list sorted by time. */
  within(messages: MessageRecord[]) {
    const { from, to } = this.#ends()
    return messages.slice(countBefore(messages, from), countBefore(messages, to + 1))
  }

  /** Stores a new or changed message. Returns false if it is outside the loaded range: it will arrive with its page. */
  async receive(message: MessageRecord) {
    const clears = this.#clears
    const received = (await receiveMessages([message])).filter(({ _id }) => !this.#deleted.has(_id))
    for (const record of received) notifyWatchers(this.#rid, (watcher) => watcher.changed?.(record))
    if (clears !== this.#clears) return false
    return this.#change(() => {
      if (!isHere(message._id) && !this.#reaches(message)) return false
      this.#store(received)
      return true
    })
  }

  /** Removes a message that the server has deleted. */
  remove(_id: string) {
    this.#deleted.add(_id)
    this.removeMany({ _id })
    // Replies to a deleted thread become ordinary messages. A changed copy of one on its way could not be taken back.
    this.#change(() => ChatMessage.update({ tmid: _id, ...fromServer }, { $unset: { tmid: 1 } }, { multi: true }))
  }

  removeMany(selector: Selector) {
    this.#change(() => ChatMessage.remove(selector))
    notifyWatchers(this.#rid, (watcher) => watcher.deleted?.(selector))
  }

  async more(limit: number) {
    if (!this.hasMore.get() || this.isLoading.get()) return
    const oldest = this.#oldest.get()
    // Messages can share a timestamp, so pages overlap by one message.
    const [end, asked] = oldest === undefined ? [undefined, limit] : [new Date(oldest + 1), limit + 1]
    await this.#load('loadHistory', [this.#rid, end, asked, this.#lastRead()], (messages, page) => {
      this.unreadNotLoaded.set(page.unreadNotLoaded ?? 0)
      this.firstUnread.set(page.firstUnread)
      this.#oldest.set(Math.min(...times(messages), (oldest ?? never) - 1))
      if (oldest === undefined) this.#newest.set(Math.max(0, ...times(messages)))
      this.hasMore.set((page.messages?.length ?? 0) >= asked)
    })
  }

  /** Restarts at the newest messages. Messages still being sent stay visible. */
  async recent() {
    this.clear()
    ChatMessage.remove({ rid: this.#rid, ...fromServer })
    await this.more(pageSize)
  }

  async next(limit: number) {
    const newest = this.#newest.get()
    if (!this.hasMoreNext.get() || this.isLoading.get() || newest === undefined) return
    await this.#load('loadNextMessages', [this.#rid, new Date(newest - 1), limit + 1], (messages, page) => {
      this.#newest.set(Math.max(...times(messages), newest + 1))
      this.hasMoreNext.set((page.messages?.length ?? 0) > limit)
    })
  }

  /** Loads the range around a message instead of the current one, if the message exists. */
  async around(message: { _id: string; rid: string }, limit: number, orNext?: boolean) {
    this.#generation++
    await this.#load('loadSurroundingMessages', [message, limit], (messages, page) => {
      if (messages.length === 0) return
      this.#catchUps++
      const present = messages.map(({ _id }) => _id)
      ChatMessage.remove({ rid: this.#rid, ...fromServer, _id: { $nin: present } })
      this.#oldest.set(Math.min(...times(messages)))
      this.#newest.set(Math.max(...times(messages)))
      this.hasMore.set(page.moreBefore ?? true)
      this.hasMoreNext.set(page.moreAfter ?? false)
      const lastRead = this.#lastRead()
      if (messages.some(({ ts }) => lastRead && ts <= lastRead)) this.unreadNotLoaded.set(0)
      this.wanted.set({ _id: message._id, orNext })
    })
    if (this.isEmpty() && !this.error.get()) await this.more(pageSize)
  }

  /** Fetches the changes missed while disconnected, retrying until it succeeds. */
  async catchUp() {
    if (this.isEmpty()) return this.more(pageSize)
    const mine = ++this.#catchUps
    const isWanted = () => mine === this.#catchUps
    await retry(() => this.#resync(isWanted), isWanted)
    this.caughtUp.changed()
  }

  /** Clears the unread state. */
  read() {
    this.unreadNotLoaded.set(0)
    this.firstUnread.set(undefined)
  }

  clear() {
    this.#generation++
    this.#clears++
    this.#catchUps++
    this.#oldest.set(undefined)
    this.#newest.set(undefined)
    this.hasMore.set(true)
    this.hasMoreNext.set(false)
    this.isLoading.set(false)
    this.error.set(undefined)
    this.wanted.set(undefined)
    this.#deleted.clear()
  }

  #ends() {
    return {
      from: this.hasMore.get() ? (this.#oldest.get() ?? 0) : 0,
      to: this.hasMoreNext.get() ? (this.#newest.get() ?? 0) : never,
    }
  }

  /** Whether a newly arrived message falls within the loaded range. */
  #reaches({ ts }: MessageRecord) {
    return !this.hasMoreNext.get() && ts.getTime() >= this.#ends().from
  }

  #store(messages: MessageRecord[]) {
    storeMessages(messages.filter(({ _id }) => !this.#deleted.has(_id)))
  }

  /** Applies a change from a room event. It is applied again after any pending reply, which may predate the event. */
  #change<R>(make: () => R) {
    for (const changes of this.#replays) changes.push(make)
    return make()
  }

  /** Syncs the whole loaded range with the server: new messages, edits and deletions. */
  #resync(isWanted: () => boolean) {
    const { from, to } = this.#ends()
    const complete = this.#newest.get() ?? 0
    // Live messages that arrive from now on may be newer than the replies, so they are not compared.
    const held = ChatMessage.find({ ...this.selector(), ...fromServer }, { reactive: false }).fetch()
    return this.#request(async (replayEvents) => {
      const [missed, known] = await Promise.all([
        to === never ? realtime.call('loadMissedMessages', this.#rid, new Date(complete)) : [],
        reload(this.#rid, from, complete, held.length),
      ])
      if (!missed) return
      const received = await receiveMessages([...known, ...missed])
      if (!isWanted()) return
      this.#store(received)
      const present = new Set(received.map(({ _id }) => _id))
      // Also what is known to be deleted: the user's own deletion is taken back if its answer was lost.
      for (const { _id } of held) if (!present.has(_id)) this.remove(_id)
      this.#newest.set(times(received).reduce((a, b) => Math.max(a, b), this.#newest.get() ?? 0))
      replayEvents()
    })
  }

  #lastRead() {
    return ChatSubscription.findOne({ rid: this.#rid }, { reactive: false })?.ls
  }

  /** Runs a server request, and lets it replay the room events that arrived in the meantime. */
  async #request(work: (replayEvents: () => void) => Promise<void>) {
    const changes: (() => void)[] = []
    this.#replays.add(changes)
    try {
      await work(() => {
        for (const make of changes) make()
      })
    } finally {
      this.#replays.delete(changes)
    }
  }

  /** Loads a page, then stores it and calls `apply` in one step. */
  async #load<Name extends 'loadHistory' | 'loadNextMessages' | 'loadSurroundingMessages'>(
    method: Name,
    args: MethodArgs<Name>,
    apply: (messages: MessageRecord[], page: HistoryPage) => void,
  ) {
    const generation = this.#generation
    this.isLoading.set(true)
    this.error.set(undefined)
    try {
      await this.#request(async (replayEvents) => {
        const page = ((await realtime.apply(method, args, { ahead: true })) || {}) as HistoryPage
        // For a message from another room, the server returns that room's messages.
        const messages = passing(checkMessage, page.messages ?? []).filter(({ rid }) => rid === this.#rid)
        const received = await receiveMessages(messages)
        if (generation !== this.#generation) return
        this.#store(received)
        apply(messages, page)
        replayEvents()
      })
    } catch (error) {
      if (generation === this.#generation) this.error.set(error)
    } finally {
      if (generation === this.#generation) this.isLoading.set(false)
    }
  }
}

const histories = new Map<string, RoomHistory>()

/** Loads the history of open rooms, page by page in either direction or around one message. */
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

  /** Jumps to a message, loading the page around it if needed. */
  getSurroundingMessages: (message: { _id: string; rid: string }, limit = pageSize, orNext?: boolean) =>
    nonreactive(() => {
      const history = RoomHistoryManager.getRoom(message.rid)
      const isShown = ChatMessage.findOne({ ...history.selector(), _id: message._id })
      return isShown ? history.wanted.set({ _id: message._id, orNext }) : history.around(message, limit, orNext)
    }),

  /** Clears a room's messages, including local-only ones. */
  clear(rid: string) {
    histories.get(rid)?.clear()
    ChatMessage.remove({ rid })
  },

  /** For a room that is closed: nothing of it stays in memory. */
  forget(rid: string) {
    RoomHistoryManager.clear(rid)
    histories.delete(rid)
  },
}
