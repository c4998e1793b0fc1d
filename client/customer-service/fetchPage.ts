import { type Check, passing, record } from '../foundation/data/checks'
import { type Answer, APIClient, type Known, type Pattern } from '../foundation/network/rest'

export const pageSize = 50

/** The rows that an endpoint lists under `Key`. */
type Row<Path extends string, Key extends string> =
  Answer<`GET v1/${Pattern<Path>}`> extends Partial<Record<Key, (infer Row extends object)[] | null>> ? Row : never

/** `check` is for rows that hold a text which is needed whole. */
export const fetchRows = async <Path extends string, Key extends string>(
  path: Known<'GET v1/', Path>,
  key: Key,
  params?: Record<string, unknown>,
  check: Check<Row<Path, Key>> = record(),
) => {
  const answer = (await APIClient.v1.get<string>(path, params)) as Record<Key, unknown[] | null> & { total: number }
  return { rows: passing(check, answer[key] ?? []), total: answer.total }
}

/** One page of a list, for a pager. Where the server gives a row no id, it is known by its place. */
export const fetchPage = async <Path extends string, Key extends string>(
  path: Known<'GET v1/', Path>,
  key: Key,
  offset: number,
  filter?: object,
  check?: Check<Row<Path, Key>>,
) => {
  const { rows, total } = await fetchRows(path, key, { count: pageSize, offset, ...filter }, check)
  return { rows: rows.map((row, index) => ({ _id: String(offset + index), ...row })), total }
}
