import { ChatSubscription } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { Notifications } from '../../foundation/network/streams'
import { escapeHTML } from '../../platform/markup'
import { session } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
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
  /** Whether a request has ended a running session, and no new one has taken its place yet. */
  #isBroken = false
  /** Grows at each reset, after which no step of an earlier handshake counts. */
  #turn = 0

  constructor(userId: string, roomId: string) {
    this.userId = userId
    this.roomId = roomId
    this.peerId = roomId.replace(userId, '')
  }

  /** Reactive. Nothing while idle. */
  state() {
    return session.get(`offTheRecord_${this.roomId}`)
  }

  handshake(refresh?: true) {
    this.#begin()
    this.#timer = setTimeout(() => {
      this.#giveUp()
      modal.push({ title: t('Timeout'), type: 'error', timer: 2000 })
    }, patience)
    return this.#step(this.#makeKeys(), ({ pair, publicKey }) => {
      this.#keyPair = pair
      this.#send('handshake', { publicKey, refresh })
    })
  }

  end() {
    this.#reset()
    this.#send('end')
  }

  /** Drops the session without telling anybody. */
  forget() {
    this.#turn++
    clearTimeout(this.#timer)
    this.#question?.close()
    this.#keyPair = this.sessionKey = undefined
    this.#isBroken = false
    session.delete(`offTheRecord_${this.roomId}`)
  }

  onUserStream(type: string, { publicKey = '', refresh }: OtrEvent) {
    const isEstablished = this.state() === 'established'
    if (type === 'handshake') {
      if (refresh && isEstablished) this.#accept(publicKey)
      else this.#ask(publicKey)
    } else if (type === 'acknowledge' && this.#keyPair) {
      this.agreed = this.#step(deriveSessionKey(this.#keyPair, publicKey), (key) => this.#establish(key))
      this.#keyPair = undefined
    } else if (type === 'deny' && this.state() === 'establishing') this.#endedByPeer('Username_denied_the_OTR_session')
    else if (type === 'end' && isEstablished) this.#endedByPeer('Username_ended_the_OTR_session')
  }

  #ask(peerKey: string) {
    if (this.state() === 'established') this.#interrupt()
    this.#question?.close()
    const timer = setTimeout(() => question.close(), patience)
    const deny = () => {
      this.#giveUp()
      this.#reset()
      this.#send('deny')
    }
    const closed = () => {
      clearTimeout(timer)
      // A Yes takes effect only after this.
      queueMicrotask(() => question === this.#question && !this.state() && this.#giveUp())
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
        onClosed: closed,
      },
      () => this.#accept(peerKey),
      deny,
    )
    this.#question = question
  }

  #accept(peerKey: string) {
    this.#begin()
    const agree = async () => {
      const { pair, publicKey } = await this.#makeKeys()
      return { publicKey, key: await deriveSessionKey(pair, peerKey) }
    }
    return this.#step(agree(), ({ publicKey, key }) => {
      goToRoomById(this.roomId)
      this.#establish(key)
      this.#send('acknowledge', { publicKey })
    })
  }

  #begin() {
    this.#interrupt()
    session.set(`offTheRecord_${this.roomId}`, 'establishing')
  }

  #establish(key: CryptoKey) {
    clearTimeout(this.#timer)
    // Both may have asked at once.
    this.#question?.close()
    this.#isBroken = false
    this.sessionKey = key
    session.set(`offTheRecord_${this.roomId}`, 'established')
  }

  #reset() {
    this.forget()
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
    modal.push({ title: t('OTR'), text: this.#aboutPeer(notice), html: true, confirmButtonText: t('Ok') })
  }

  async #makeKeys() {
    const pair = await generateKeyPair()
    return { pair, publicKey: await exportJWKKey(pair.publicKey) }
  }

  /** Goes on with the result of `work`, unless the session was reset meanwhile. A failure ends the handshake. */
  async #step<R>(work: Promise<R>, next: (result: R) => void) {
    const turn = this.#turn
    try {
      const result = await work
      if (turn === this.#turn) next(result)
    } catch (error) {
      if (turn === this.#turn) this.#giveUp()
      showFailure(error)
    }
  }

  #aboutPeer(key: string) {
    // Their own record may be still to load.
    const username = ChatSubscription.findOne({ rid: this.roomId })?.name ?? ''
    return t(key, { username: escapeHTML(username) })
  }

  #send(type: string, more?: Partial<OtrEvent>) {
    Notifications.notifyUser(this.peerId, 'otr', type, { roomId: this.roomId, userId: this.userId, ...more })
  }
}
