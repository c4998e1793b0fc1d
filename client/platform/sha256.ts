/** The digest of a text in hexadecimal letters. */
export const sha256 = async (text: string) => {
  const bytes = new TextEncoder().encode(text)
  // Browsers keep their own to pages that came encrypted.
  const digest = crypto.subtle
    ? new Uint8Array(await crypto.subtle.digest('SHA-256', bytes))
    : (await import('@noble/hashes/sha2.js')).sha256(bytes)
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('')
}
