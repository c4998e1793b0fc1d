import { listOf, number, record, title, wholeObject } from '../../foundation/data/checks'
import { Notifications } from '../../foundation/network/streams'
import { Emitter } from '../../platform/emitter'
import { realtime } from '../../platform/realtime'
import {
  type Announcement,
  type Candidate,
  type Description,
  type Received,
  type Status,
  WEB_RTC_EVENTS,
} from './signals'

const { WEB_RTC, CALL, JOIN, CANDIDATE, DESCRIPTION, STATUS } = WEB_RTC_EVENTS

interface Signals {
  call: Announcement
  join: Announcement
  candidate: Candidate
  description: Description
  status: Status
}

const participant = record(
  [
    [title, 'id'],
    [wholeObject, 'media'],
  ],
  ['id'],
)
const checkSignal = record<Received<Partial<Description & Candidate & Status>>>(
  [
    [title, 'from', 'to', 'type'],
    [number, 'ts', 'since'],
    [wholeObject, 'media', 'candidate', 'description'],
    [listOf(participant), 'remoteConnections'],
  ],
  ['from'],
)

/** The signalling of one room's call, over the server's streams. Nothing confirms that a signal arrived. */
export class WebRTCTransportClass {
  readonly #handlers = new Emitter()
  readonly #sender
  #isListening = false

  constructor(from: string, room: string) {
    this.#sender = { from, room }
    this.listen(true)
  }

  readonly dispatch = (type: string, sent: unknown) => {
    const signal = checkSignal(sent)
    if (signal) this.#handlers.emit(type, { remoteConnections: [], ...signal })
  }

  /** Returns a function that removes the handler. */
  on<Type extends keyof Signals>(type: Type, handler: (signal: Received<Signals[Type]>) => void) {
    return this.#handlers.on(type, handler)
  }

  /** Begins or ends listening to the room's stream, which tells of a running call. Invitations come by the user's own. */
  listen(wanted: boolean) {
    if (wanted === this.#isListening) return
    this.#isListening = wanted
    Notifications[wanted ? 'onRoom' : 'unRoom'](this.#sender.room, WEB_RTC, this.dispatch)
  }

  startCall(call: Announcement) {
    Notifications.notifyUsersOfRoom(this.#sender.room, WEB_RTC, CALL, { ...this.#sender, ...call })
  }

  joinCall({ to, media, monitor }: Announcement & { to?: string }) {
    const join = { ...this.#sender, media }
    if (monitor) Notifications.notifyUser(to!, WEB_RTC, JOIN, { ...join, monitor })
    else Notifications.notifyUsersOfRoom(join.room, WEB_RTC, JOIN, join)
  }

  sendCandidate(candidate: Candidate) {
    Notifications.notifyUser(candidate.to, WEB_RTC, CANDIDATE, { ...candidate, ...this.#sender })
  }

  sendDescription(description: Description) {
    Notifications.notifyUser(description.to, WEB_RTC, DESCRIPTION, { ...description, ...this.#sender })
  }

  sendStatus(status: Status) {
    // It would wait for the connection, and then announce a call that may be long over.
    if (!realtime.status().connected) return
    Notifications.notifyRoom(this.#sender.room, WEB_RTC, STATUS, { ...status, from: this.#sender.from })
  }
}
