/**
 * Computes a quarter of a second of an 880 Hz sine as 2000 one-byte samples and puts a 44-byte
 * header before them.
 */
const rate = 8000

/** A short fading tone as a WAV file: 8 bits, one channel. */
export const chime = () => {
  const samples = Buffer.from(
    Array.from({ length: rate / 4 }, (_, index) => {
      const time = index / rate
      // Unsigned 8-bit sound rests at 128. The swing of at most 40 keeps the values between 88 and
      // 168, so none wraps around in its byte.
      return 128 + 40 * Math.exp(-time * 16) * Math.sin(2 * Math.PI * 880 * time)
    }),
  )
  // The dots hold places for the numbers written below, so the length of this string must not
  // change.
  const header = Buffer.from('RIFF....WAVEfmt \x10\0\0\0\x01\0\x01\0........\x01\0\x08\0data....', 'latin1')
  // The size counts what follows this field: the 36 remaining header bytes and the samples.
  header.writeUInt32LE(36 + samples.length, 4)
  header.writeUInt32LE(rate, 24)
  // Bytes per second, equal to the sample rate because one sample takes one byte.
  header.writeUInt32LE(rate, 28)
  header.writeUInt32LE(samples.length, 40)
  return Buffer.concat([header, samples])
}
