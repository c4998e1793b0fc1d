// The encoder is under the LGPL. It stays in this worker's own file, which can be replaced: see tools/notices.ts.
import { Mp3Encoder } from '@breezystack/lamejs'

/**
 * `init` must come first, as it creates the encoder that the others use. Any number of `encode`
 * may follow, and only `finish` is answered.
 */
export type EncoderCommand =
  | { command: 'init'; config: { numChannels?: number; sampleRate?: number; bitRate?: number } }
  | { command: 'encode'; buffer: Float32Array }
  | { command: 'finish' }

export interface EncoderAnswer {
  command: 'end'
  /** Joined, they are the MP3 file. */
  buffer: Int8Array<ArrayBuffer>[]
}

const frameLength = 1152

let encoder: Mp3Encoder
let chunks: EncoderAnswer['buffer'] = []

/**
 * -1 becomes -32768 and 1 becomes 32767, the ends of the 16-bit range. Without the clamp, 1.5
 * would give 49150 and wrap round to a negative sample.
 */
const toInteger = (sample: number) => Math.max(-1, Math.min(1, sample)) * (sample < 0 ? 32768 : 32767)

self.onmessage = ({ data }: MessageEvent<EncoderCommand>) => {
  if (data.command === 'init') {
    const { numChannels = 1, sampleRate = 44100, bitRate = 32 } = data.config
    encoder = new Mp3Encoder(numChannels, sampleRate, bitRate)
    chunks = []
  } else if (data.command === 'encode') {
    const samples = Int16Array.from(data.buffer, toInteger)
    // The last piece may be shorter: 4096 samples make three of 1152 and one of 640.
    for (let start = 0; start < samples.length; start += frameLength) {
      chunks.push(new Int8Array(encoder.encodeBuffer(samples.subarray(start, start + frameLength))))
    }
  } else if (data.command === 'finish') {
    chunks.push(new Int8Array(encoder.flush()))
    self.postMessage({ command: 'end', buffer: chunks.splice(0) } satisfies EncoderAnswer)
  }
}
