import { createHash, createHmac, randomBytes } from 'node:crypto'
import { randomId } from '../../client/platform/random'

const day = 24 * 60 * 60 * 1000

interface Token {
  userId: string
  purpose: string
  expires: Date
}

const base32 = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'

/** The code that an authenticator app shows for a secret at a time. */
export const oneTimeCode = (secret: string, time = Date.now()) => {
  const bits = [...secret].map((letter) => base32.indexOf(letter).toString(2).padStart(5, '0')).join('')
  const key = Buffer.from((bits.match(/.{8}/g) ?? []).map((byte) => Number.parseInt(byte, 2)))
  const counter = Buffer.alloc(8)
  counter.writeBigUInt64BE(BigInt(Math.floor(time / 30_000)))
  const hash = createHmac('sha1', key).update(counter).digest()
  const number = hash.readUInt32BE(hash[19] & 15) & 0x7fffffff
  return String(number % 1_000_000).padStart(6, '0')
}

/** The hash that the client sends in place of a password. */
export const digest = (password: string) => createHash('sha256').update(password).digest('hex')

/** Passwords and tokens, stored only as hashes under a key that is new for each run. */
export class Credentials {
  readonly #key = randomBytes(32)
  readonly #passwords = new Map<string, string>()
  readonly #tokens = new Map<string, Token>()
  readonly #secondFactors = new Map<string, { secret: string; backupCodes: Set<string> }>()

  #hash(secret: string) {
    return createHmac('sha256', this.#key).update(secret).digest('hex')
  }

  setPassword(userId: string, passwordDigest: string) {
    this.#passwords.set(userId, this.#hash(passwordDigest))
  }

  hasPassword(userId: string) {
    return this.#passwords.has(userId)
  }

  isPassword(userId: string, passwordDigest: string) {
    return this.#passwords.get(userId) === this.#hash(passwordDigest)
  }

  issue(userId: string, purpose = 'login', days = 90) {
    const token = randomId(43)
    const expires = new Date(Date.now() + days * day)
    this.#tokens.set(this.#hash(token), { userId, purpose, expires })
    return { token, expires }
  }

  /** Returns a function that revokes the token, so that its text need not be kept. */
  revoker(token: string) {
    const hashed = this.#hash(token)
    return () => void this.#tokens.delete(hashed)
  }

  /** Returns nothing for an unknown or expired token. */
  find(token: string, purpose = 'login') {
    const found = this.#tokens.get(this.#hash(token))
    return found?.purpose === purpose && found.expires > new Date() ? found : undefined
  }

  revoke(token: string) {
    this.#tokens.delete(this.#hash(token))
  }

  /** Revokes all login tokens of a user except `kept`. */
  revokeOthers(userId: string, kept: string | undefined) {
    const keep = kept && this.#hash(kept)
    for (const [hashed, token] of this.#tokens) {
      if (token.userId === userId && token.purpose === 'login' && hashed !== keep) this.#tokens.delete(hashed)
    }
  }

  newSecondFactor(userId: string) {
    const secret = Array.from(randomBytes(32), (byte) => base32[byte % 32]).join('')
    this.#secondFactors.set(userId, { secret, backupCodes: new Set() })
    return secret
  }

  newBackupCodes(userId: string) {
    const codes = Array.from({ length: 12 }, () => randomId(8))
    this.#secondFactors.get(userId)!.backupCodes = new Set(codes.map((code) => this.#hash(code)))
    return codes
  }

  backupCodesLeft(userId: string) {
    return this.#secondFactors.get(userId)?.backupCodes.size ?? 0
  }

  /** Accepts an authenticator code, allowing for clock drift, or a backup code, which works only once. */
  acceptsCode(userId: string, code: string) {
    const factor = this.#secondFactors.get(userId)
    if (!factor) return false
    const times = [-30_000, 0, 30_000].map((offset) => Date.now() + offset)
    return (
      times.some((time) => oneTimeCode(factor.secret, time) === code) || factor.backupCodes.delete(this.#hash(code))
    )
  }
}
