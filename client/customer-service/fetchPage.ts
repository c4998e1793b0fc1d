import { APIClient } from '../foundation/network/rest'

export const pageSize = 50

/** One page of a list, for a pager. Where the server gives a row no id, it is known by its place. */
export const fetchPage = async <Row extends object>(path: string, key: string, offset: number, filter?: object) => {
  const answer = await APIClient.v1.get(path, { count: pageSize, offset, ...filter })
  const rows = (answer[key] as Row[]).map((row, index) => ({ _id: String(offset + index), ...row }))
  return { rows, total: answer.total as number }
}
