import { type Check, date, listOf, mapOf, number, person, record, text, title } from '../foundation/data/checks'
import type { Inquiry, Visitor } from './records'

/** Of a whole inquiry, or of the fields that have changed. */
export const checkInquiry = record<Inquiry>([
  [text, '_id rid t status department'],
  [title, 'name'],
  [date, 'ts'],
  [person, 'v'],
])

const entries = (name: string) => listOf(record([[text, name]], [name]))

export const checkVisitor: Check<Visitor> = record<Visitor>(
  [
    [text, '_id username name status userAgent ip createdAt lastLogin userTime'],
    [number, 'utc'],
    [entries('address'), 'visitorEmails'],
    [entries('phoneNumber'), 'phone'],
    [mapOf(text), 'livechatData'],
  ],
  ['_id'],
)
