import type { Candidate, Description, Media } from './signals'
import type { WebRTCTransportClass } from './WebRTCTransport'

interface Options {
  config: RTCConfiguration
  transport: Pick<WebRTCTransportClass, 'sendCandidate' | 'sendDescription'>
  /** Its state or its stream has changed. */
  onChange(peer: Peer): void
}

/** The connection to one other participant. It is negotiated once; a change of media takes a new one. */
export class Peer {
  readonly id
  readonly createdAt = Date.now()
  remoteMedia: Media = {}
  stream?: MediaStream
  /** Set before the offer is ready, unlike the connection's own signalling state. */
  hasOffered = false

  readonly #connection
  readonly #transport
  /** Sound plays here and not in the tiles, so that it goes on while another room or panel is open. */
  readonly #speaker = Object.assign(new Audio(), { autoplay: true })

  constructor(id: string, { config, transport, onChange }: Options) {
    this.id = id
    this.#transport = transport
    this.#connection = new RTCPeerConnection(config)
    this.#connection.onicecandidate = (event) => {
      if (!event.candidate) return
      const { candidate, sdpMLineIndex, sdpMid } = event.candidate
      transport.sendCandidate({ to: id, candidate: { candidate, sdpMLineIndex, sdpMid } })
    }
    this.#connection.ontrack = ({ streams: [stream] }) => {
      if (!stream || stream === this.stream) return
      this.stream = this.#speaker.srcObject = stream
      onChange(this)
    }
    this.#connection.oniceconnectionstatechange = () => onChange(this)
  }

  get state() {
    return this.#connection.iceConnectionState
  }

  get connected() {
    return this.state === 'connected' || this.state === 'completed'
  }

  /** Whether an offer or an answer has come from the other side. */
  get hasResponded() {
    return this.#connection.remoteDescription !== null
  }

  async offer(local: MediaStream | undefined, media: Media) {
    this.hasOffered = true
    this.#addTracks(local)
    // An answer can't add a kind of media, so the offer leaves room for what only the other side sends.
    const { audio, video, desktop } = this.remoteMedia
    for (const [kind, wanted] of Object.entries({ audio, video: video || desktop })) {
      const isSent = local?.getTracks().some((track) => track.kind === kind)
      if (wanted && !isSent) this.#connection.addTransceiver(kind, { direction: 'recvonly' })
    }
    await this.#describe('offer', await this.#connection.createOffer(), { media })
  }

  async answer(offer: RTCSessionDescriptionInit, local: MediaStream | undefined) {
    await this.#connection.setRemoteDescription(offer)
    this.#addTracks(local)
    await this.#describe('answer', await this.#connection.createAnswer())
  }

  acceptAnswer(answer: RTCSessionDescriptionInit) {
    return this.#connection.setRemoteDescription(answer)
  }

  addCandidate(candidate: Candidate['candidate']) {
    if (['closed', 'failed', 'disconnected', 'completed'].includes(this.state)) return
    // It may belong to a connection that the other side has given up.
    this.#connection.addIceCandidate(candidate).catch(() => {})
  }

  close() {
    this.#connection.close()
    this.#speaker.srcObject = null
  }

  #addTracks(local: MediaStream | undefined) {
    for (const track of local?.getTracks() ?? []) this.#connection.addTrack(track, local!)
  }

  async #describe(type: Description['type'], own: RTCSessionDescriptionInit, extra?: { media: Media }) {
    await this.#connection.setLocalDescription(own)
    const description = { sdp: own.sdp, type }
    this.#transport.sendDescription({ to: this.id, type, ts: this.createdAt, ...extra, description })
  }
}
