import { listOf, record, text } from '../foundation/data/checks'
import type { UserRecord } from '../foundation/data/records'

/** Makes what the server tells of a user safe to show. */
export const checkUser = record<UserRecord>(
  [
    [text, '_id username name'],
    [listOf(text), 'roles'],
    [record(), 'customFields services'],
  ],
  ['_id'],
)
