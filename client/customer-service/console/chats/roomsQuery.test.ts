/*
 * Checks the address built from a chat filter by parsing it back into decoded pairs, so that
 * order, escaping and left-out parameters are all compared.
 */
import { expect, test } from 'vitest'
import { buildRoomsQuery, type ChatFilter, noFilter } from './roomsQuery'

/**
 * Months count from 0, so this is 5 March in local time; the milliseconds go because the query
 * carries none.
 */
const endOfDay = new Date(2020, 2, 5, 23, 59, 59).toISOString().replace('.000', '')

test.each<[Partial<ChatFilter>, string[]]>([
  [{ tags: [''], customFields: [{ _id: 'a', label: 'A', value: '' }] }, []],
  [{ status: 'closed', name: 'a&b=c' }, ['open false', 'roomName a&b=c']],
  [{ tags: ['x#', '', 'x#'], agents: [{ _id: 's', username: 'sam' }] }, ['tags[] x#', 'tags[] x#', 'agents[] s']],
  [{ customFields: [{ _id: 'a', label: 'A', value: '1+1' }] }, ['customFields {"a":"1+1"}']],
  [{ to: '2020-03-05' }, [`createdAt {"end":"${endOfDay}"}`]],
])('the filter %j asks for %j', (filter, expected) => {
  const query = new URLSearchParams(buildRoomsQuery({ ...noFilter, ...filter }, 50).split('?')[1])
  expect([...query].map((pair) => pair.join(' '))).toEqual(['count 50', 'offset 50', 'sort {"ts": -1}', ...expected])
})
