import { settings } from '../../foundation/settings'
import { realtime } from '../../platform/realtime'
import { parseIceServers } from './iceServers'
import { Peer } from './Peer'
import type { Description, Media, Received, Status } from './signals'
import type { WebRTCClass } from './WebRTCClass'

export interface RemoteItem {
  /** The participant's user id. */
  id: string
  /** Absent for one who only listens. */
  url?: MediaStream
  state: RTCIceConnectionState
  connected: boolean
}

/** How long a connection may take to come about, in ms. */
const connectTimeout = 5000
/** How long the last participant waits for somebody, in ms: after the others have hung up, and after a cut. */
const patience = { left: 3000, cut: 30_000 }

/** The connections to all other participants. It answers their signals from its creation until `close`. */
export class Mesh {
  readonly #peers = new Map<string, Peer>()
  readonly #config = { iceServers: parseIceServers(settings.get('WebRTC_Servers')) }
  readonly #engine
  readonly #ownMedia
  readonly #listeners
  readonly #since
  /** When somebody was last connected, or was first expected to be there. */
  #metAt?: number

  constructor(engine: WebRTCClass, ownMedia: () => Media) {
    this.#engine = engine
    this.#ownMedia = ownMedia
    // Later than the user's other page, even if the clock of one of them was wrong.
    this.#since = Math.max(realtime.serverTime(), engine.enteredAt + 1)
    const { transport, selfId } = engine
    this.#listeners = [
      // Two people may call each other at once.
      transport.on('call', ({ from, media, monitor }) => !monitor && this.#meet(from, media)),
      transport.on('join', ({ from, media }) => this.#onRemoteJoin(from, media)),
      transport.on('status', (status) => this.#onRemoteStatus(status)),
      transport.on('description', (signal) => signal.to === selfId && this.#onRemoteDescription(signal)),
      transport.on('candidate', ({ to, from, candidate }) => to === selfId && this.#peer(from).addCandidate(candidate)),
    ]
  }

  /** For whoever joins a call, which may be over by then. Who starts one waits for as long as he likes. */
  expectOthers() {
    this.#metAt ??= Date.now()
  }

  broadcastStatus(hasLeft?: boolean) {
    if (this.#isReplaced()) return
    // Listing unanswered offers would have the participants call somebody who has left, in turn and for ever.
    const remoteConnections = [...this.#peers.values()]
      .filter((peer) => peer.hasResponded)
      .map(({ id, remoteMedia }) => ({ id, media: remoteMedia }))
    this.#engine.transport.sendStatus({ media: this.#ownMedia(), remoteConnections, hasLeft, since: this.#since })
  }

  /** Gives up one connection that is overdue. The peer's next status starts another. */
  checkPeerConnections() {
    const overdue = (peer: Peer) => !peer.connected && peer.createdAt + connectTimeout < Date.now()
    const peers = [...this.#peers.values()]
    const peer = peers.find(overdue)
    if (peer) this.#stopPeerConnection(peer.id)
    if (peers.some(({ connected }) => connected)) this.#metAt = Date.now()
  }

  /** Why the call is over for its last participant, if it is. */
  ending() {
    const reason = this.#engine.hasBeenLeft.get() ? 'left' : 'cut'
    return this.#metAt !== undefined && this.#metAt + patience[reason] < Date.now() ? reason : undefined
  }

  stopAllPeerConnections() {
    for (const id of this.#peers.keys()) this.#stopPeerConnection(id)
  }

  close() {
    for (const remove of this.#listeners) remove()
    this.stopAllPeerConnections()
  }

  #onRemoteJoin(id: string, media: Media = {}) {
    const peer = this.#freshPeer(id)
    peer.remoteMedia = media
    peer.offer(this.#engine.localUrl.get(), this.#ownMedia()).catch(console.error)
  }

  /** Whether the user goes on in another page. Then only that one speaks for him. */
  #isReplaced() {
    return this.#engine.enteredAt > this.#since
  }

  #onRemoteStatus({ from, media, remoteConnections, hasLeft }: Received<Status>) {
    if (from === this.#engine.selfId) {
      // The server also sends one's own status back, and it may name somebody who has left meanwhile.
      if (this.#isReplaced()) this.#engine.stop()
      return
    }
    if (hasLeft) {
      // It may have been too short for a check of the connections.
      if (this.#peers.has(from)) this.#metAt ??= Date.now()
      return this.#stopPeerConnection(from)
    }
    for (const peer of [{ id: from, media }, ...remoteConnections]) this.#meet(peer.id, peer.media)
  }

  #meet(id: string, media?: Media) {
    if (id !== this.#engine.selfId && !this.#peers.has(id)) this.#onRemoteJoin(id, media)
  }

  #onRemoteDescription({ from, type, ts, media = {}, description }: Received<Description>) {
    if (type !== 'offer') return this.#peers.get(from)?.acceptAnswer(description).catch(console.error)
    const held = this.#peers.get(from)
    const peer = held && held.createdAt >= ts ? held : this.#freshPeer(from)
    peer.remoteMedia = media
    // Our own offer is the newer one, so the other side answers it.
    if (peer.hasOffered || peer.state !== 'new') return
    peer.answer(description, this.#engine.localUrl.get()).catch(console.error)
  }

  #onPeerChange(peer: Peer) {
    if (this.#peers.get(peer.id) !== peer) return
    if (peer.state === 'disconnected' || peer.state === 'closed') this.#stopPeerConnection(peer.id)
    else this.#updateRemoteItems()
  }

  #peer(id: string) {
    return this.#peers.get(id) ?? this.#freshPeer(id)
  }

  #freshPeer(id: string) {
    this.#stopPeerConnection(id)
    const { transport } = this.#engine
    const peer = new Peer(id, { config: this.#config, transport, onChange: (changed) => this.#onPeerChange(changed) })
    this.#peers.set(id, peer)
    return peer
  }

  #stopPeerConnection(id: string) {
    this.#peers.get(id)?.close()
    if (this.#peers.delete(id)) this.#updateRemoteItems()
  }

  #updateRemoteItems() {
    const items = [...this.#peers.values()].flatMap(({ id, stream, state, connected }) =>
      stream || connected ? [{ id, url: stream, state, connected }] : [],
    )
    this.#engine.remoteItems.set(items)
  }
}
