// Writes the built-in sounds to client/public. Run it after changing a tune.
import { mkdirSync, writeFileSync } from 'node:fs'
import { Mp3Encoder } from '@breezystack/lamejs'

const rate = 24_000
const kbps = 32

/** Overtones as [multiple of the pitch, loudness]. */
const voices = {
  pure: [[1, 1]],
  wood: [
    [1, 1],
    [4, 0.15],
  ],
  bell: [
    [1, 1],
    [2, 0.3],
    [2.76, 0.12],
  ],
}

/** Pitches in Hz, one every `step` seconds, each fading out over `ring` seconds and rising by `glide` meanwhile. */
const tunes = {
  chime: { voice: 'bell', notes: [784, 1175], step: 0.1, ring: 0.6 },
  door: { voice: 'bell', notes: [659, 523], step: 0.3, ring: 0.8 },
  beep: { voice: 'pure', notes: [880], ring: 0.3 },
  chelle: { voice: 'wood', notes: [587, 740, 880], step: 0.08, ring: 0.4 },
  ding: { voice: 'bell', notes: [1047], ring: 0.8 },
  droplet: { voice: 'pure', notes: [500], ring: 0.25, glide: 4 },
  highbell: { voice: 'bell', notes: [2093, 2093], step: 0.12, ring: 0.6 },
  seasons: { voice: 'wood', notes: [523, 659, 784, 1047], step: 0.13, ring: 0.6 },
  // Played in a loop: the long fade is the pause.
  ring: { voice: 'wood', notes: [659, 880, 659, 880, 659, 880], step: 0.18, ring: 1.8, folder: 'vylo/sounds' },
}

const synthesise = ({ voice, notes, step = 0, ring, glide = 0 }) => {
  const strike = (pitch, time) => {
    if (time < 0 || time > ring) return 0
    const loudness = Math.min(time / 0.005, 1) * Math.exp((-6 * time) / ring)
    const phase = 2 * Math.PI * pitch * time * (1 + (glide * time) / ring / 2)
    return loudness * voices[voice].reduce((sum, [multiple, share]) => sum + share * Math.sin(phase * multiple), 0)
  }
  const length = Math.round(((notes.length - 1) * step + ring) * rate)
  return Int16Array.from({ length }, (_, at) =>
    notes.reduce((sum, pitch, index) => sum + 11_000 * strike(pitch, at / rate - index * step), 0),
  )
}

for (const [name, tune] of Object.entries(tunes)) {
  const folder = new URL(`../client/public/${tune.folder ?? 'sounds'}/`, import.meta.url)
  mkdirSync(folder, { recursive: true })
  const encoder = new Mp3Encoder(1, rate, kbps)
  const parts = [encoder.encodeBuffer(synthesise(tune)), encoder.flush()]
  writeFileSync(new URL(`${name}.mp3`, folder), Buffer.concat(parts.map((part) => Buffer.from(part))))
}
