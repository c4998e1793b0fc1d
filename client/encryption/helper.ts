import { type Bytes, toBytes } from './encodings'

/** The algorithms and their parameters are part of the formats that all clients of a server share. */

const rsa = { name: 'RSA-OAEP', modulusLength: 2048, publicExponent: new Uint8Array([1, 0, 1]), hash: 'SHA-256' }
const both: KeyUsage[] = ['encrypt', 'decrypt']

const vectorLength = ({ algorithm }: CryptoKey) => (algorithm.name === 'AES-GCM' ? 12 : 16)

export const generateRSAKey = () => crypto.subtle.generateKey(rsa, true, both)

export const generateAESKey = () => crypto.subtle.generateKey({ name: 'AES-CBC', length: 128 }, true, both)

/** Keys are handed around as JWK texts. */
export const exportJWKKey = async (key: CryptoKey) => JSON.stringify(await crypto.subtle.exportKey('jwk', key))

/** The parser's own error would quote the key, and errors are logged. */
const parseKey = (text: string): JsonWebKey => {
  try {
    return JSON.parse(text)
  } catch {
    throw new Error('Not a JSON Web Key')
  }
}

export const importRSAKey = async (text: string, use: 'encrypt' | 'decrypt') =>
  crypto.subtle.importKey('jwk', parseKey(text), rsa, true, [use])

export const importAESKey = async (text: string) =>
  crypto.subtle.importKey('jwk', parseKey(text), 'AES-CBC', true, both)

export const encryptRSA = async (key: CryptoKey, data: Bytes) =>
  new Uint8Array(await crypto.subtle.encrypt(rsa, key, data))

export const decryptRSA = async (key: CryptoKey, data: Bytes) =>
  new Uint8Array(await crypto.subtle.decrypt(rsa, key, data))

/** Returns a new random vector followed by the cipher text. The key tells the mode, CBC or GCM. */
export const encryptAES = async (key: CryptoKey, data: Bytes) => {
  const iv = crypto.getRandomValues(new Uint8Array(vectorLength(key)))
  const encrypted = await crypto.subtle.encrypt({ name: key.algorithm.name, iv }, key, data)
  return new Uint8Array([...iv, ...new Uint8Array(encrypted)])
}

export const decryptAES = async (key: CryptoKey, joined: Bytes) => {
  const iv = joined.subarray(0, vectorLength(key))
  return new Uint8Array(await crypto.subtle.decrypt({ name: key.algorithm.name, iv }, key, joined.subarray(iv.length)))
}

/** The key under which the server keeps a user's private key. */
export const getMasterKey = async (password: string, userId: string) => {
  const base = await crypto.subtle.importKey('raw', toBytes(password), 'PBKDF2', false, ['deriveKey'])
  const derivation = { name: 'PBKDF2', salt: toBytes(userId), iterations: 1000, hash: 'SHA-256' }
  return crypto.subtle.deriveKey(derivation, base, { name: 'AES-CBC', length: 256 }, true, both)
}
