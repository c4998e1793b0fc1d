import { t } from '../../foundation/language/texts'
import { toast } from '../../shell/overlays/toasts'
import { agreesToEndOther, enterCall } from '../runningCall'
import { capture } from './capture'
import { Mesh } from './Mesh'
import type { Announcement, Media } from './signals'
import type { WebRTCClass } from './WebRTCClass'

type Kind = 'audio' | 'video'

/** Between two statuses, and two checks of the connections, in ms. */
const beat = 1000

const tellMissing = (kind: Kind) =>
  toast.warning(t(kind === 'audio' ? 'Call_without_microphone' : 'Call_without_camera'))

/** The user's part in a room's call, from starting or joining it to hanging up: what is captured, and who gets it. */
export class Call {
  readonly #engine
  #media: Media = { audio: true, video: false }
  /** The microphone and the camera stay off across captures. */
  readonly #switchedOff = { audio: false, video: false }
  #running?: AbortController
  /** A capture that the user may still be being asked about. */
  #pending?: AbortController
  #mesh?: Mesh
  #timer?: ReturnType<typeof setInterval>
  #remoteMonitoring = false
  #leave?: () => void

  constructor(engine: WebRTCClass) {
    this.#engine = engine
  }

  async start(media: Media) {
    if ((await agreesToEndOther(this.#engine.stop)) && (await this.#enter(media)))
      this.#engine.transport.startCall({ media: this.#media })
  }

  async join({ to, monitor, media }: Announcement & { to?: string }) {
    // Whoever answers a ring has read it there.
    if (!to && !(await agreesToEndOther(this.#engine.stop))) return
    const wanted = { ...this.#media, ...(media?.audio && { audio: true }), ...(media?.video && { video: true }) }
    if (!(await this.#enter(wanted))) return
    this.#mesh!.expectOthers()
    this.#announce({ to, monitor })
  }

  setAudioEnabled(enabled: boolean) {
    return this.#setEnabled('audio', enabled)
  }

  setVideoEnabled(enabled: boolean) {
    return this.#setEnabled('video', enabled)
  }

  async setScreenShareEnabled(desktop: boolean) {
    if (!this.#engine.localUrl.get()) return
    const media = { ...this.#media, desktop }
    const outcome = await this.#capture(media)
    // The sharing must end even if the camera doesn't come back.
    if (outcome === 'failed' && !desktop) this.#use(media)
    else if (outcome !== 'captured') return
    this.#announce()
  }

  end() {
    this.#pending?.abort()
    clearInterval(this.#timer)
    removeEventListener('pagehide', this.#engine.stop)
    // The question to join goes once no status comes any more, so even the shortest call sends one.
    this.#sendStatus(true)
    this.#mesh?.close()
    this.#use({})
    this.#leave?.()
    this.#engine.active.set(false)
  }

  /** Without a microphone or a camera the user still takes part. Returns false if the attempt was overtaken. */
  async #enter(media: Media) {
    const { room: rid, active, views, stop } = this.#engine
    // Before the capture, since the other call may hold the camera.
    this.#leave ??= enterCall({ rid, isInSight: () => !active.get() || views.get() > 0, stop })
    const isCaptured =
      this.#engine.localUrl.get() && !media.audio === !this.#media.audio && !media.video === !this.#media.video
    if (!isCaptured && (await this.#captureAny(media)) === 'overtaken') return false
    if (!this.#engine.localUrl.get()) this.#use(media)
    this.#mesh ??= new Mesh(this.#engine, () => this.#media)
    this.#timer ??= setInterval(() => this.#beat(), beat)
    addEventListener('pagehide', stop)
    active.set(true)
    return true
  }

  #beat() {
    this.#mesh?.checkPeerConnections()
    const ending = this.#mesh?.ending()
    if (!ending) return this.#sendStatus()
    this.#engine.stop()
    if (ending === 'cut') toast.warning(t('Call_was_cut'))
  }

  #sendStatus(hasLeft?: boolean) {
    if (!this.#remoteMonitoring) this.#mesh?.broadcastStatus(hasLeft)
  }

  /** Has the others offer new connections. */
  #announce({ to, monitor }: { to?: string; monitor?: boolean } = {}) {
    this.#remoteMonitoring = monitor === true
    this.#engine.transport.joinCall({ to, monitor, media: this.#media })
    // The user's other pages hear of no join, and would answer those who offer a connection to this one.
    this.#sendStatus()
  }

  async #setEnabled(kind: Kind, enabled: boolean) {
    if (!this.#engine.localUrl.get()) return
    // Showing a shared screen again is no consent to the camera.
    if (!(enabled && kind === 'video' && this.#media.desktop)) this.#switchedOff[kind] = !enabled
    if (!enabled || this.#tracks(kind).length > 0) this.#enableTracks(kind, enabled)
    else {
      const outcome = await this.#capture({ ...this.#media, [kind]: true })
      if (outcome === 'captured') this.#announce()
      if (outcome === 'failed') tellMissing(kind)
    }
  }

  /** Who lacks the microphone or the camera, or has refused one of them, takes part with the other. */
  async #captureAny(media: Media) {
    const outcome = await this.#capture(media)
    if (outcome !== 'failed' || !media.audio || !media.video) return outcome
    for (const missing of ['video', 'audio'] as const) {
      const single = await this.#capture({ ...media, [missing]: false })
      if (single === 'captured') tellMissing(missing)
      if (single !== 'failed') return single
    }
    return outcome
  }

  /** If it fails, the running capture stays. Only the newest attempt counts. */
  async #capture(media: Media) {
    this.#pending?.abort()
    const attempt = new AbortController()
    this.#pending = attempt
    try {
      const stream = await capture(media, attempt.signal)
      attempt.signal.throwIfAborted()
      this.#pending = undefined
      this.#use(media, stream, attempt)
      return 'captured'
    } catch (error) {
      if (attempt.signal.aborted) return 'overtaken'
      attempt.abort()
      console.error(error)
      return 'failed'
    }
  }

  /** Replaces what is sent, or sends nothing. The connections go, because they carry the old tracks. */
  #use(media: Media, stream?: MediaStream, release?: AbortController) {
    this.#mesh?.stopAllPeerConnections()
    this.#running?.abort()
    this.#running = release
    this.#media = media
    this.#engine.localUrl.set(stream)
    this.#engine.screenShareEnabled.set(media.desktop === true)
    this.#enableTracks('audio', !this.#switchedOff.audio)
    this.#enableTracks('video', media.desktop || !this.#switchedOff.video)
    // The browser has a button of its own that stops the sharing.
    if (media.desktop) this.#tracks('video')[0]?.addEventListener('ended', () => this.setScreenShareEnabled(false))
  }

  #tracks(kind: Kind) {
    return (this.#engine.localUrl.get()?.getTracks() ?? []).filter((track) => track.kind === kind)
  }

  #enableTracks(kind: Kind, enabled: boolean) {
    const tracks = this.#tracks(kind)
    for (const track of tracks) track.enabled = enabled
    this.#engine[`${kind}Enabled`].set(enabled && tracks.length > 0)
  }
}
