/**
 * The key under which every table holds the translation of an English text: a slug to read, and a
 * checksum that tells apart texts with the same slug. A plural text goes by its `other` form.
 */
export function textKey(english: string): string {
  const slug = english
    .replace(/[^A-Za-z0-9-]+/g, '_')
    .replace(/^_|_$/g, '')
    .replace(/[_-]+/g, '_')
    .toLowerCase()
    .slice(0, 50)
  return `${slug}_${crc32(`${english.length}:${english}`).toString(16)}`
}

/** Reads the low byte of each UTF-16 code unit, not UTF-8: the keys in the tables depend on that. */
function crc32(text: string): number {
  let crc = -1
  for (let i = 0; i < text.length; i++) {
    crc ^= text.charCodeAt(i) & 0xff
    for (let bit = 0; bit < 8; bit++) crc = (crc >>> 1) ^ (crc & 1 ? 0xedb88320 : 0)
  }
  return ~crc >>> 0
}
