import { checkMessage, passing } from '../../foundation/data/checks'
import { ChatMessage, ChatSubscription } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { getNumberConfig } from '../../platform/config'
import type { MethodArgs } from '../../platform/methods'
import { nonreactive, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { retry } from '../../platform/retry'
import type { Selector } from '../../platform/store/selector'
import type { HistoryPage } from '../names'
import { countBefore } from './byTime'
import { reload } from './reload'
import { receiveMessages, storeMessages } from './upsertMessage'
import { tellWatchers } from './watchMessages'

const pageSize = getNumberConfig('roomListLimit', 50)

/** Leaves out the messages that no page brings back, because the server doesn't have them. */
const fromServer = { temp: { $ne: true }, private: { $ne: true } }

const times = (messages: MessageRecord[]) => messages.map(({ ts }) => ts.getTime())

const never = Number.POSITIVE_INFINITY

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
  /**
   * The ends of the stretch, in ms, as the server's pages gave them: between them nothing is missing. A record from
   * elsewhere (a live message, a thread's parent, a private notice) moves neither, or a gap would never be asked for.
   */
  readonly #oldest = new ReactiveVar<number | undefined>(undefined)
  readonly #newest = new ReactiveVar<number | undefined>(undefined)
  readonly #rid: string
  /** Answers count only in the turn in which they were asked for. */
  #turn = 0
  /** What the room's events have told since each of the requests was made that are still under way. */
  readonly #news = new Set<(() => void)[]>()
  /** How often the room has been emptied. */
  #clears = 0
  /** Grows whenever the stretch is replaced or a catch-up begins, which makes an earlier catch-up void. */
  #catchUps = 0
  /** Ids that a slow answer or decryption must not bring back. */
  readonly #deleted = new Set<string>()

  constructor(rid: string) {
    this.#rid = rid
  }

  isEmpty() {
    return this.#oldest.get() === undefined && this.hasMore.get()
  }

  /** Whether the server has shown nothing of the room: it has refused, or answered without messages. */
  isBlank() {
    return this.error.get() !== undefined || this.#newest.get() === 0
  }

  /** Selects the messages of the stretch, to be shown in one list. */
  selector() {
    const { from, to } = this.#ends()
    const ends = [...(from > 0 ? [{ $gte: new Date(from) }] : []), ...(to < never ? [{ $lte: new Date(to) }] : [])]
    return { rid: this.#rid, _hidden: { $ne: true }, $and: ends.map((ts) => ({ ts })) }
  }

  /** The same from a list that is sorted by time, without looking at each message. */
  within(messages: MessageRecord[]) {
    const { from, to } = this.#ends()
    return messages.slice(countBefore(messages, from), countBefore(messages, to + 1))
  }

  /** Takes in a new or changed message. Returns false if it stands beyond the stretch: it then comes with its page. */
  async receive(message: MessageRecord) {
    const clears = this.#clears
    const received = (await receiveMessages([message])).filter(({ _id }) => !this.#deleted.has(_id))
    for (const record of received) tellWatchers(this.#rid, (watcher) => watcher.changed?.(record))
    if (clears !== this.#clears) return false
    return this.#change(() => {
      if (!isHere(message._id) && !this.#reaches(message)) return false
      this.#store(received)
      return true
    })
  }

  /** Takes out a message that the server has deleted. */
  remove(_id: string) {
    this.#deleted.add(_id)
    this.removeMany({ _id })
    // The replies of a thread that has gone are messages like any other.
    this.#change(() => ChatMessage.update({ tmid: _id }, { $unset: { tmid: 1 } }, { multi: true }))
  }

  removeMany(selector: Selector) {
    this.#change(() => ChatMessage.remove(selector))
    tellWatchers(this.#rid, (watcher) => watcher.deleted?.(selector))
  }

  async more(limit: number) {
    if (!this.hasMore.get() || this.isLoading.get()) return
    const oldest = this.#oldest.get()
    // Two messages may share a moment, so the next page begins with the last one once more.
    const [end, asked] = oldest === undefined ? [undefined, limit] : [new Date(oldest + 1), limit + 1]
    await this.#load('loadHistory', [this.#rid, end, asked, this.#lastRead()], (messages, page) => {
      this.unreadNotLoaded.set(page.unreadNotLoaded ?? 0)
      this.firstUnread.set(page.firstUnread)
      this.#oldest.set(Math.min(...times(messages), (oldest ?? never) - 1))
      if (oldest === undefined) this.#newest.set(Math.max(0, ...times(messages)))
      this.hasMore.set((page.messages?.length ?? 0) >= asked)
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
    await this.#load('loadNextMessages', [this.#rid, new Date(newest - 1), limit + 1], (messages, page) => {
      this.#newest.set(Math.max(...times(messages), newest + 1))
      this.hasMoreNext.set((page.messages?.length ?? 0) > limit)
    })
  }

  /** Replaces the stretch by the one around a message, if there is such a message. */
  async around(message: { _id: string; rid: string }, limit: number) {
    this.#turn++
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
      this.wanted.set({ _id: message._id })
    })
    if (this.isEmpty() && !this.error.get()) await this.more(pageSize)
  }

  /** Brings what the room's events have missed during a cut, and tries until it has. */
  async catchUp() {
    if (this.isEmpty()) return this.more(pageSize)
    const mine = ++this.#catchUps
    const isWanted = () => mine === this.#catchUps
    await retry(() => this.#compare(isWanted), isWanted)
  }

  /** Nothing in the room is unread any more. */
  read() {
    this.unreadNotLoaded.set(0)
    this.firstUnread.set(undefined)
  }

  clear() {
    this.#turn++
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

  /** Whether the stretch goes as far as a message that has just come. */
  #reaches({ ts }: MessageRecord) {
    return !this.hasMoreNext.get() && ts.getTime() >= this.#ends().from
  }

  #store(messages: MessageRecord[]) {
    storeMessages(messages.filter(({ _id }) => !this.#deleted.has(_id)))
  }

  /**
   * Makes a change of which an event has told. If an answer is on its way, it is made once more after that, which may
   * have left the server before the event did.
   */
  #change<R>(make: () => R) {
    for (const news of this.#news) news.push(make)
    return make()
  }

  /** Makes the whole stretch equal to the server's: new messages, edits and deletions. */
  #compare(isWanted: () => boolean) {
    const { from, to } = this.#ends()
    const complete = this.#newest.get() ?? 0
    // What comes live from now on may be newer than the answers, and is not judged by them.
    const held = ChatMessage.find({ ...this.selector(), ...fromServer }, { reactive: false }).fetch()
    return this.#ask(async (repeatNews) => {
      const [missed, known] = await Promise.all([
        to === never ? realtime.call('loadMissedMessages', this.#rid, new Date(complete)) : [],
        reload(this.#rid, from, complete, held.length),
      ])
      if (!missed) return
      const received = await receiveMessages([...known, ...missed])
      if (!isWanted()) return
      this.#store(received)
      const present = new Set(received.map(({ _id }) => _id))
      for (const { _id } of held) if (!present.has(_id) && !this.#deleted.has(_id)) this.remove(_id)
      this.#newest.set(times(received).reduce((a, b) => Math.max(a, b), this.#newest.get() ?? 0))
      repeatNews()
    })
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
        // Asked for the surroundings of another room's message, the server answers with that room's.
        const messages = passing(checkMessage, page.messages ?? []).filter(({ rid }) => rid === this.#rid)
        const received = await receiveMessages(messages)
        if (turn !== this.#turn) return
        this.#store(received)
        apply(messages, page)
        repeatNews()
      })
    } catch (error) {
      if (turn === this.#turn) this.error.set(error)
    } finally {
      if (turn === this.#turn) this.isLoading.set(false)
    }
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
