/** Returns the SHA-256 digest of a string, in hexadecimal. */
export const sha256 = async (text: string) => {
  const bytes = new TextEncoder().encode(text)
  // `crypto.subtle` exists only in secure contexts.
  const digest = crypto.subtle
    ? new Uint8Array(await crypto.subtle.digest('SHA-256', bytes))
    : (await import('@noble/hashes/sha2.js')).sha256(bytes)
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('')
}
