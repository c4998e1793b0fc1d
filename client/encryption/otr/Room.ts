import { ChatSubscription } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { partnerIdIn } from '../../foundation/users/people'
import { accounts } from '../../platform/accounts'
import { escapeHTML } from '../../platform/markup'
import { session, until } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { localStore } from '../../platform/storage'
import { accessTo } from '../../rooms/composer/access'
import { gate } from '../../shell/gate'
import { goToRoomById } from '../../shell/goToRoom'
import { type Modal, modal } from '../../shell/overlays/modal'
import { toast } from '../../shell/overlays/toasts'
import { exportJWKKey } from '../helper'
import { deriveSessionKey, generateKeyPair } from './sessionKey'

export interface OtrEvent {
  roomId: string
  userId: string
  publicKey?: string
  refresh?: boolean
}

/** How long a request waits for its answer, in ms. */
const patience = 10_000

/** How long the peer can't ask again after the user has closed their request, in ms. */
const silence = 30_000

/**
 * Each tab notes its sessions in the browser, with their user: any other may be the one that he logs out in. It holds a
 * lock of the same name, so a note without one is left from a crash.
 */
export const notePrefix = 'otr_'

export const showFailure = (error: unknown) => toast.error(escapeHTML(String(error)))

/** The handshake of one direct conversation, and the key that comes of it. It lives in this tab's memory only. */
export class Room {
  readonly userId: string
  readonly roomId: string
  readonly peerId: string
  sessionKey?: CryptoKey
  /** Settles once the peer's answer has been worked in. Their first message may arrive before that. */
  agreed: Promise<unknown> = Promise.resolve()
  /** Held from this tab's request until the answer. */
  #keyPair?: CryptoKeyPair
  #timer?: ReturnType<typeof setTimeout>
  #question?: Modal
  #silentUntil = 0
  /** Whether the last word from here was an end, and no other tab of the user has begun anew. */
  #hasEnded = false
  /** Whether a request has ended a running session, and no new one has taken its place yet. */
  #isBroken = false
  /** Grows at each reset, after which no step of an earlier handshake counts. */
  #turn = 0

  constructor(userId: string, roomId: string) {
    this.userId = userId
    this.roomId = roomId
    this.peerId = partnerIdIn(roomId, userId)
  }

  /** Reactive. Nothing while idle. */
  state() {
    return session.get(`offTheRecord_${this.roomId}`)
  }

  handshake(refresh?: true) {
    this.#begin()
    return this.#step(this.#makeKeys(), ({ pair, publicKey }) => {
      this.#keyPair = pair
      this.#send('handshake', { publicKey, refresh })
    })
  }

  end() {
    this.#reset()
    this.#send('end')
  }

  /** The peer goes on writing: their line was down when the session ended. */
  endAgain() {
    if (this.#hasEnded) this.#send('end')
  }

  /** Drops the session without telling anybody. */
  forget() {
    this.#turn++
    clearTimeout(this.#timer)
    this.#closeQuestion()
    this.#keyPair = this.sessionKey = undefined
    this.#isBroken = false
    session.delete(`offTheRecord_${this.roomId}`)
  }

  /** Tells both that a reload has ended the session: this page can't read it any more. */
  endAfterReload() {
    this.end()
    until(() => accounts.userId() === this.userId && gate() === 'open').then(() => this.#tell('OTR_ended_by_reload'))
  }

  onUserStream(type: string, { publicKey = '', refresh }: OtrEvent) {
    const state = this.state()
    if (type !== 'end') this.#hasEnded = false
    if (type === 'handshake') {
      if (refresh && state === 'established') this.#accept(publicKey)
      // New keys concern only the tab that has the old ones.
      else if (!refresh || state) this.#ask(publicKey)
    } else if (type === 'acknowledge' && this.#keyPair) {
      this.agreed = this.#step(deriveSessionKey(this.#keyPair, publicKey), (key) => this.#establish(key))
      this.#keyPair = undefined
    } else if (type === 'deny' && state === 'establishing') this.#endedByPeer('Username_denied_the_OTR_session')
    else if (type === 'end') {
      // An own request still waits for its answer.
      if (state && !this.#keyPair) this.#endedByPeer('Username_ended_the_OTR_session')
      else this.#dropQuestion()
    }
  }

  #ask(peerKey: string) {
    const now = performance.now()
    if (now < this.#silentUntil || accessTo(this.roomId).isBlocked) return
    if (this.state() === 'established') this.#interrupt()
    this.#closeQuestion()
    const timer = setTimeout(() => this.#dropQuestion(), patience)
    const closed = () => {
      clearTimeout(timer)
      if (question !== this.#question) return
      this.#silentUntil = performance.now() + silence
      // A Yes takes effect only after this.
      queueMicrotask(() => this.#dropQuestion())
    }
    const question = modal.push(
      {
        title: t('OTR'),
        text: this.#aboutPeer('Username_wants_to_start_otr_Do_you_want_to_accept'),
        html: true,
        showCancelButton: true,
        allowOutsideClick: false,
        confirmButtonText: t('Yes'),
        cancelButtonText: t('No'),
        interrupts: true,
        onClosed: closed,
      },
      () => {
        goToRoomById(this.roomId)
        this.#accept(peerKey, now + patience - performance.now())
      },
      () => this.#send('deny'),
    )
    this.#question = question
  }

  /** Takes back a question that the user has not answered. */
  #closeQuestion() {
    const question = this.#question
    this.#question = undefined
    question?.close()
  }

  #dropQuestion() {
    this.#closeQuestion()
    if (!this.state()) this.#giveUp()
  }

  #accept(peerKey: string, timeLeft = patience) {
    this.#begin(timeLeft)
    const agree = async () => {
      const { pair, publicKey } = await this.#makeKeys()
      return { publicKey, key: await deriveSessionKey(pair, peerKey) }
    }
    // Their first message may overtake the server's answer.
    this.agreed = this.#step(agree(), ({ publicKey, key }) =>
      this.#step(this.#send('acknowledge', { publicKey }), () => this.#establish(key)),
    )
  }

  /** Until the session is established, the other side may not have heard of it. */
  #begin(timeLeft = patience) {
    this.#interrupt()
    this.#silentUntil = 0
    session.set(`offTheRecord_${this.roomId}`, 'establishing')
    const name = notePrefix + this.roomId
    localStore.set(name, this.userId)
    navigator.locks.request(name, { mode: 'shared' }, () => until(() => !this.state())).catch(console.warn)
    this.#timer = setTimeout(() => {
      this.#giveUp()
      this.#send('end')
      modal.push({ title: t('Timeout'), type: 'error', timer: 2000, interrupts: true })
    }, timeLeft)
  }

  #establish(key: CryptoKey) {
    clearTimeout(this.#timer)
    // Both may have asked at once.
    this.#closeQuestion()
    this.#isBroken = false
    this.sessionKey = key
    session.set(`offTheRecord_${this.roomId}`, 'established')
  }

  #reset() {
    this.forget()
    localStore.remove(notePrefix + this.roomId)
    realtime.call('deleteOldOTRMessages', this.roomId).catch(console.warn)
  }

  /** Makes room for a new session. */
  #interrupt() {
    const isBroken = this.#isBroken || this.state() === 'established'
    this.#reset()
    this.#isBroken = isBroken
  }

  /** Ends a request that has come to nothing. */
  #giveUp() {
    const wasBroken = this.#isBroken
    this.forget()
    if (wasBroken) this.#tell('Username_ended_the_OTR_session')
  }

  #endedByPeer(notice: string) {
    this.#reset()
    this.#tell(notice)
  }

  #tell(notice: string) {
    modal.push({
      title: t('OTR'),
      text: this.#aboutPeer(notice),
      html: true,
      confirmButtonText: t('Ok'),
      interrupts: true,
    })
  }

  async #makeKeys() {
    const pair = await generateKeyPair()
    return { pair, publicKey: await exportJWKKey(pair.publicKey) }
  }

  /** Goes on with the result of `work`, unless the session was reset meanwhile. A failure ends the handshake. */
  async #step<R>(work: Promise<R>, next: (result: R) => unknown) {
    const turn = this.#turn
    try {
      const result = await work
      if (turn === this.#turn) await next(result)
    } catch (error) {
      if (turn === this.#turn) {
        this.#giveUp()
        this.#send('end')
      }
      showFailure(error)
    }
  }

  #aboutPeer(key: string) {
    // Their own record may be still to load.
    const username = ChatSubscription.findOne({ rid: this.roomId })?.name ?? ''
    return t(key, { username: escapeHTML(username) })
  }

  #send(type: string, more?: Partial<OtrEvent>) {
    this.#hasEnded = type === 'end'
    if (this.#hasEnded) localStore.remove(notePrefix + this.roomId)
    const event = { roomId: this.roomId, userId: this.userId, ...more }
    // A request that came again might follow its own answer.
    const repeatable = type !== 'handshake'
    const sent = realtime.apply('stream-notify-user', [`${this.peerId}/otr`, type, event], { repeatable })
    sent.catch(console.warn)
    return sent
  }
}
