// No easily confused characters, because users read ids out to one another.
const letters = '23456789ABCDEFGHJKLMNPQRSTWXYZabcdefghijkmnopqrstuvwxyz'

export const randomId = (length = 17) => {
  let id = ''
  while (id.length < length) {
    for (const byte of crypto.getRandomValues(new Uint8Array(length * 2))) {
      // Bytes past the last whole multiple would favour the first letters.
      if (byte < letters.length * 4 && id.length < length) id += letters[byte % letters.length]
    }
  }
  return id
}
