import type { MessageRecord } from '../foundation/data/records'
import { decode, encode } from '../platform/ejson'

/** Other clients read and write the same formats: nothing here may change. */

export type Bytes = Uint8Array<ArrayBuffer>

/** Browsers offer it only over https and on localhost. */
export const hasCryptography = () => crypto.subtle !== undefined

/** One character for each byte. */
export const toBinaryText = (bytes: Bytes) => Array.from(bytes, (byte) => String.fromCharCode(byte)).join('')

/** A text with a character that fits into no byte, as a password may have, is taken as UTF-8. */
export const toBytes = (text: string): Bytes =>
  /[\u0100-\uffff]/.test(text) ? new TextEncoder().encode(text) : Uint8Array.from(text, (one) => one.charCodeAt(0))

export const toBase64 = (bytes: Bytes) => btoa(toBinaryText(bytes))

export const fromBase64 = (text: string) => toBytes(atob(text))

/** `{"$binary":"…"}` */
export const toBinaryJson = (bytes: Bytes) => JSON.stringify(encode(bytes))

/** Returns nothing for any other text. */
export const fromBinaryJson = (text: string) => {
  try {
    const value = decode(JSON.parse(text))
    return value instanceof Uint8Array ? (value as Bytes) : undefined
  } catch {
    return undefined
  }
}

/** What is encrypted in place of a message's bare text. */
export interface Payload {
  _id?: string
  text: string
  userId?: string
  ack?: string
  ts?: Date
}

export const writePayload = (payload: Payload): Bytes => new TextEncoder().encode(JSON.stringify(encode(payload)))

export const readPayload = (bytes: Bytes) => {
  const payload = decode(JSON.parse(new TextDecoder().decode(bytes))) as Payload | null
  if (typeof payload?.text !== 'string') throw new Error('The payload has no text')
  return payload
}

/**
 * Whoever has the key could otherwise post another user's cipher text as their own, or the other way round. A
 * notification may name its sender without an id.
 */
export const isFromSender = ({ userId }: Payload, { u, editedBy, notification }: Partial<MessageRecord>) =>
  Boolean(userId) && (userId === u?._id || userId === editedBy?._id || Boolean(notification && !u?._id))
