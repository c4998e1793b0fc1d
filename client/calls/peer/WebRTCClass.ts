import { ReactiveVar } from '../../platform/reactivity'
import type { Call } from './Call'
import type { RemoteItem } from './Mesh'
import type { Announcement, Media } from './signals'
import { WebRTCTransportClass } from './WebRTCTransport'

/** How long a call counts as running after a participant's status, in ms. */
const statusLifetime = 2000

/** The call engine of one room. It listens and holds what screens show; the work is done by `Call`, loaded on use. */
export class WebRTCClass {
  /** Somebody is in the room's call. */
  readonly callInProgress = new ReactiveVar(false)
  /** The last that was heard of the others came from somebody who was hanging up. */
  readonly hasBeenLeft = new ReactiveVar(false)
  /** The user is in it. */
  readonly active = new ReactiveVar(false)
  readonly localUrl = new ReactiveVar<MediaStream | undefined>(undefined)
  readonly remoteItems = new ReactiveVar<RemoteItem[]>([])
  readonly audioEnabled = new ReactiveVar(true)
  readonly videoEnabled = new ReactiveVar(true)
  readonly screenShareEnabled = new ReactiveVar(false)
  readonly overlayEnabled = new ReactiveVar(false)
  /** How many views show the call. */
  readonly views = new ReactiveVar(0)
  /** Takes back the question about an incoming call, while it is open. */
  readonly ring = new ReactiveVar<(() => void) | undefined>(undefined)

  readonly selfId
  readonly room
  readonly transport
  call?: Call
  /** When the user's latest page entered the call, as that page has told. */
  enteredAt = 0
  #closed = false
  #callInProgressTimeout?: ReturnType<typeof setTimeout>

  constructor(selfId: string, room: string) {
    this.selfId = selfId
    this.room = room
    this.transport = new WebRTCTransportClass(selfId, room)
    this.transport.on('call', async (call) => {
      this.hasBeenLeft.set(false)
      const { askToAccept } = await import('./askToAccept')
      if (!this.#closed) askToAccept(this, call)
    })
    this.transport.on('join', () => this.hasBeenLeft.set(false))
    this.transport.on('status', ({ from, hasLeft = false, since = 0 }) => {
      if (from === selfId) {
        this.enteredAt = since
        // The user has answered in another tab or on another device.
        if (!this.active.get()) this.ring.get()?.()
      } else this.hasBeenLeft.set(hasLeft)
      // Whoever is still in it sends the next status within a second.
      this.callInProgress.set(!hasLeft)
      clearTimeout(this.#callInProgressTimeout)
      this.#callInProgressTimeout = setTimeout(() => this.callInProgress.set(false), statusLifetime)
    })
  }

  async #loadCall() {
    const { Call } = await import('./Call')
    if (!this.#closed) this.call ??= new Call(this)
    return this.call
  }

  async startCall(media: Media) {
    await (await this.#loadCall())?.start(media)
  }

  async joinCall(options: Announcement & { to?: string } = {}) {
    await (await this.#loadCall())?.join(options)
  }

  /** Hangs up. */
  readonly stop = () => {
    this.call?.end()
    this.call = undefined
  }

  /** Hangs up and stops listening, for good. */
  close() {
    this.#closed = true
    this.ring.get()?.()
    this.stop()
    this.transport.listen(false)
    clearTimeout(this.#callInProgressTimeout)
  }
}
