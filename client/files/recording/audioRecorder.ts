import { settings } from '../../foundation/settings'
import { openDevices } from '../../platform/devices'
import { phoneShell } from '../../platform/host'
import type { EncoderAnswer, EncoderCommand } from './mp3-realtime-worker'
import encoderURL from './mp3-realtime-worker?worker&url'
import samplerURL from './sampler?worker&url'

/** The phone app's pages are local, and may start a program only from a blob. */
const programAt = async (url: string) =>
  phoneShell ? URL.createObjectURL(new Blob([await (await fetch(url)).text()], { type: 'text/javascript' })) : url

/** Firefox never starts a sound graph on a machine that has no sound output. */
const silence = () => new Promise<never>((_, reject) => setTimeout(reject, 5000, new Error('No sound output')))

/**
 * Records from the microphone, encoding as it goes, until `released` aborts. Returns a function that ends the recording
 * and resolves to the MP3 file.
 */
export const recordAudio = async (released: AbortSignal) => {
  const [encoderProgram, samplerProgram] = await Promise.all([encoderURL, samplerURL].map(programAt))
  const stream = await openDevices({ audio: true }, released)
  const context = new AudioContext()
  const encoder = new Worker(encoderProgram, { type: 'module' })
  released.addEventListener('abort', () => {
    encoder.terminate()
    context.close()
  })

  const tell = (command: EncoderCommand) => encoder.postMessage(command)
  const encoded = new Promise<Blob | Error>((resolve) => {
    encoder.onmessage = ({ data }: MessageEvent<EncoderAnswer>) => resolve(new Blob(data.buffer, { type: 'audio/mp3' }))
    encoder.onerror = () => resolve(new Error('Recording_failed'))
  })
  const bitRate = settings.get('Message_Audio_bitRate') || 32
  tell({ command: 'init', config: { numChannels: 1, sampleRate: context.sampleRate, bitRate } })

  await Promise.race([context.resume(), silence()])
  await context.audioWorklet.addModule(samplerProgram)
  const sampler = new AudioWorkletNode(context, 'sampler', { channelCount: 1, channelCountMode: 'explicit' })
  sampler.port.onmessage = ({ data }) => tell({ command: 'encode', buffer: data })
  // It puts out silence, but only what reaches the output runs everywhere.
  context.createMediaStreamSource(stream).connect(sampler).connect(context.destination)

  return async () => {
    sampler.port.onmessage = null
    tell({ command: 'finish' })
    const result = await encoded
    if (result instanceof Error) throw result
    return result
  }
}
