import { openDevices } from '../../platform/devices'
import { ReactiveVar } from '../../platform/reactivity'
import { markSound } from './markSound'

/** By itself, Chrome takes H.264 where the machine encodes that, and Firefox shows it black. */
const format = 'video/webm;codecs=vp8,opus'

/** The camera and the last take made with it. */
export class VideoRecorder {
  readonly cameraStarted = new ReactiveVar(false)
  readonly recording = new ReactiveVar(false)
  readonly recordingAvailable = new ReactiveVar(false)
  readonly #released = new AbortController()
  #stream?: MediaStream
  #recorder?: MediaRecorder
  #take?: Promise<Blob>

  /** Turns the camera on and shows it in `preview`. */
  async start(preview: HTMLVideoElement) {
    this.#stream = await openDevices({ audio: true, video: true }, this.#released.signal)
    preview.muted = true
    preview.srcObject = this.#stream
    this.cameraStarted.set(true)
  }

  /** Starts a take, which replaces the one before. */
  record() {
    const mimeType = MediaRecorder.isTypeSupported(format) ? format : ''
    const recorder = new MediaRecorder(this.#stream!, { mimeType })
    const chunks: Blob[] = []
    recorder.ondataavailable = ({ data }) => chunks.push(data)
    // The data arrives only after the recorder has been stopped, or the camera unplugged.
    this.#take = new Promise((resolve) => {
      recorder.onstop = async () => {
        if (this.#recorder === recorder) this.recording.set(false)
        this.recordingAvailable.set(true)
        const film = new Uint8Array(await new Blob(chunks).arrayBuffer())
        // Without WebM, it is an MP4 from an older Safari.
        if (mimeType) markSound(film)
        resolve(new Blob([film], { type: 'video/webm' }))
      }
    })
    recorder.start()
    this.#recorder = recorder
    this.recording.set(true)
  }

  stopRecording() {
    this.#recorder?.stop()
    this.recording.set(false)
  }

  /** Turns the camera off. Resolves to the whole last take, also if that was still running. */
  async stop() {
    this.stopRecording()
    this.#released.abort()
    this.cameraStarted.set(false)
    return this.#take
  }
}
