import { type Check, date, listOf, mapOf, number, person, record, title, wholeText } from '../foundation/data/checks'
import type { Inquiry, Visitor } from './records'

/** Of a whole inquiry, or of the fields that have changed. */
export const checkInquiry = record<Inquiry>([
  [wholeText, '_id', 'rid', 'department'],
  [title, 't', 'status', 'name'],
  [date, 'ts'],
  [person, 'v'],
])

const entries = (name: string) => listOf(record([[wholeText, name]], [name]))

export const checkVisitor: Check<Visitor> = record<Visitor>(
  [
    // The form of an agent saves the name back.
    [wholeText, '_id', 'name'],
    [title, 'username', 'status', 'userAgent', 'ip', 'createdAt', 'lastLogin', 'userTime'],
    [number, 'utc'],
    [entries('address'), 'visitorEmails'],
    [entries('phoneNumber'), 'phone'],
    [mapOf(wholeText), 'livechatData'],
  ],
  ['_id'],
)
