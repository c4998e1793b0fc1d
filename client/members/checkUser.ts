import { listOf, record, title, wholeObject, wholeText } from '../foundation/data/checks'
import type { UserRecord } from '../foundation/data/records'

/** Makes what the server tells of a user safe to show. */
export const checkUser = record<UserRecord>(
  [
    [wholeText, '_id'],
    [title, 'username', 'name'],
    [listOf(title), 'roles'],
    [wholeObject, 'customFields', 'services'],
  ],
  ['_id'],
)
