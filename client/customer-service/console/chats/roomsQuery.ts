/*
 * Turns the chat filter and an offset into the REST address for one page of rooms, newest first.
 * Each parameter is first written as a text, empty or undefined where the filter asks nothing, and
 * a single step at the end drops those and escapes the rest.
 */
import type { UserRef } from '../../../foundation/data/records'
import { pageSize } from '../../fetchPage'
import { dayEnd, dayStart } from '../dayBounds'

/** What the filter form holds. An empty text filters nothing. */
export interface ChatFilter {
  name: string
  agents: UserRef[]
  status: '' | 'opened' | 'closed'
  department: string
  /** "YYYY-MM-DD", as a date field gives them. */
  from: string
  to: string
  tags: string[]
  customFields: { _id: string; label: string; value: string }[]
}

export const noFilter: ChatFilter = {
  name: '',
  agents: [],
  status: '',
  department: '',
  from: '',
  to: '',
  tags: [],
  customFields: [],
}

export const buildRoomsQuery = (
  { name, agents, status, department, from, to, tags, customFields }: ChatFilter,
  offset: number,
) => {
  // Fields left empty are dropped here, or the JSON would hold them as {"a":""} and no longer
  // count as empty.
  const values = customFields.filter(({ value }) => value).map(({ _id, value }) => [_id, value])
  // JSON.stringify leaves out an undefined end, so a lone "to" gives {"end":…}.
  const createdAt = { start: from ? dayStart(from) : undefined, end: to ? dayEnd(to) : undefined }
  const parameters = [
    ['count', String(pageSize)],
    ['offset', String(offset)],
    ['sort', '{"ts": -1}'],
    ['open', status && String(status === 'opened')],
    ['departmentId', department],
    ...tags.map((tag) => ['tags[]', tag]),
    ...agents.map(({ _id }) => ['agents[]', _id]),
    ['customFields', values.length > 0 ? JSON.stringify(Object.fromEntries(values)) : ''],
    ['createdAt', (from || to) && JSON.stringify(createdAt)],
    ['roomName', name],
  ]
  // The values are texts, so "false" for closed chats and an offset of "0" are kept.
  const pairs = parameters.filter(([, value]) => value).map(([key, value]) => `${key}=${encodeURIComponent(value)}`)
  return `livechat/rooms?${pairs.join('&')}` as const
}
