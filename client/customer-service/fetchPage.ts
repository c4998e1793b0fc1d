import { type Answer, APIClient, type Known, type Pattern } from '../foundation/network/rest'

export const pageSize = 50

/** The rows that an endpoint lists under `Key`. */
type Row<Path extends string, Key extends string> =
  Answer<`GET v1/${Pattern<Path>}`> extends Partial<Record<Key, (infer Row extends object)[] | null>> ? Row : never

export const fetchRows = async <Path extends string, Key extends string>(
  path: Known<'GET v1/', Path>,
  key: Key,
  params: Record<string, unknown>,
) => {
  const answer = (await APIClient.v1.get<string>(path, params)) as Record<Key, Row<Path, Key>[]> & { total: number }
  return { rows: answer[key], total: answer.total }
}

/** One page of a list, for a pager. Where the server gives a row no id, it is known by its place. */
export const fetchPage = async <Path extends string, Key extends string>(
  path: Known<'GET v1/', Path>,
  key: Key,
  offset: number,
  filter?: object,
) => {
  const { rows, total } = await fetchRows(path, key, { count: pageSize, offset, ...filter })
  return { rows: rows.map((row, index) => ({ _id: String(offset + index), ...row })), total }
}
