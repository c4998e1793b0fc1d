const ecdh = { name: 'ECDH', namedCurve: 'P-256' }

export const generateKeyPair = () => crypto.subtle.generateKey(ecdh, false, ['deriveKey', 'deriveBits'])

/** Both sides arrive at the same key, each from their own pair and the other's public JWK text. */
export const deriveSessionKey = async ({ privateKey }: CryptoKeyPair, peerKey: string) => {
  const peer = await crypto.subtle.importKey('jwk', JSON.parse(peerKey), ecdh, false, [])
  const secret = await crypto.subtle.deriveBits({ ...ecdh, public: peer }, privateKey, 256)
  const digest = await crypto.subtle.digest('SHA-256', secret)
  return crypto.subtle.importKey('raw', digest.slice(0, 16), 'AES-GCM', false, ['encrypt', 'decrypt'])
}
