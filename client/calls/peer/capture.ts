import { holdStream, openDevices } from '../../platform/devices'
import { openScreen } from './screenCapture'
import type { Media } from './signals'

const microphoneGain = 0.6

const softenedAudio = (source: MediaStream | undefined, released: AbortSignal) => {
  if (!source?.getAudioTracks().length) return []
  const context = new AudioContext()
  released.addEventListener('abort', () => context.close())
  const destination = context.createMediaStreamDestination()
  context
    .createMediaStreamSource(source)
    .connect(new GainNode(context, { gain: microphoneGain }))
    .connect(destination)
  return holdStream(destination.stream, released).getAudioTracks()
}

/** Returns the stream to send. Everything behind it, the raw microphone included, ends when `released` aborts. */
export const capture = async ({ audio, video, desktop }: Media, released: AbortSignal) => {
  const picture = await (desktop ? openScreen(released) : openDevices({ audio, video }, released))
  // A screen is still worth sharing without a microphone.
  const sound = desktop && audio ? await openDevices({ audio }, released).catch(() => undefined) : picture
  released.throwIfAborted()
  return new MediaStream([...softenedAudio(sound, released), ...picture.getVideoTracks()])
}
