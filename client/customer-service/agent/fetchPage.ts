import { APIClient } from '../../foundation/network/rest'

/** One page of a list, for a pager. The server promises no ids here, so a row without one is known by its place. */
export const fetchPage = async <Row extends object>(path: string, key: string, offset: number, filter?: object) => {
  const answer = await APIClient.v1.get(path, { ...filter, count: 50, offset })
  const rows = (answer[key] as Row[]).map((row, index) => ({ _id: String(offset + index), ...row }))
  return { rows, total: answer.total as number }
}
