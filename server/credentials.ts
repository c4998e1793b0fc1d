import { createHash, createHmac, randomBytes } from 'node:crypto'
import { randomId } from '../client/platform/random'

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

/** The form in which a password leaves the browser. */
export const digest = (password: string) => createHash('sha256').update(password).digest('hex')

/** Passwords and tokens, sealed with a key that ends with this run: the data alone opens no account. */
export class Credentials {
  readonly #key = randomBytes(32)
  readonly #passwords = new Map<string, string>()
  readonly #tokens = new Map<string, Token>()
  readonly #secondFactors = new Map<string, { secret: string; backupCodes: Set<string> }>()

  #seal(secret: string) {
    return createHmac('sha256', this.#key).update(secret).digest('hex')
  }

  setPassword(userId: string, passwordDigest: string) {
    this.#passwords.set(userId, this.#seal(passwordDigest))
  }

  isPassword(userId: string, passwordDigest: string) {
    return this.#passwords.get(userId) === this.#seal(passwordDigest)
  }

  issue(userId: string, purpose = 'login', days = 90) {
    const token = randomId(43)
    const expires = new Date(Date.now() + days * day)
    this.#tokens.set(this.#seal(token), { userId, purpose, expires })
    return { token, expires }
  }

  /** What is known about a token that still holds. */
  find(token: string, purpose = 'login') {
    const found = this.#tokens.get(this.#seal(token))
    return found?.purpose === purpose && found.expires > new Date() ? found : undefined
  }

  revoke(token: string) {
    this.#tokens.delete(this.#seal(token))
  }

  /** Ends all logins of a person but the one that asks. */
  revokeOthers(userId: string, kept: string | undefined) {
    const keep = kept && this.#seal(kept)
    for (const [sealed, token] of this.#tokens) {
      if (token.userId === userId && token.purpose === 'login' && sealed !== keep) this.#tokens.delete(sealed)
    }
  }

  newSecondFactor(userId: string) {
    const secret = Array.from(randomBytes(32), (byte) => base32[byte % 32]).join('')
    this.#secondFactors.set(userId, { secret, backupCodes: new Set() })
    return secret
  }

  newBackupCodes(userId: string) {
    const codes = Array.from({ length: 12 }, () => randomId(8))
    this.#secondFactors.get(userId)!.backupCodes = new Set(codes.map((code) => this.#seal(code)))
    return codes
  }

  backupCodesLeft(userId: string) {
    return this.#secondFactors.get(userId)?.backupCodes.size ?? 0
  }

  /** A code of the app, whose clock may be a little off, or a backup code, which this uses up. */
  acceptsCode(userId: string, code: string) {
    const factor = this.#secondFactors.get(userId)
    if (!factor) return false
    const times = [-30_000, 0, 30_000].map((offset) => Date.now() + offset)
    return (
      times.some((time) => oneTimeCode(factor.secret, time) === code) || factor.backupCodes.delete(this.#seal(code))
    )
  }
}
