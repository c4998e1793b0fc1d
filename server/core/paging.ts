import { Collection } from '../../client/platform/store/collection'
import type { FindOptions } from '../../client/platform/store/options'
import type { Selector } from '../../client/platform/store/selector'
import { check, parseJson } from './check'
import { ServerError } from './errors'
import type { HttpRequest } from './request'

const wholeNumber = ({ query }: HttpRequest, name: string, fallback: number) => {
  const number = Number(query.get(name) || fallback)
  if (!Number.isInteger(number) || number < 0) throw new ServerError(400, `Invalid ${name}`)
  return number
}

/** A query parameter that holds the JSON text of an object. */
export const jsonParameter = ({ query }: HttpRequest, name: string) => {
  const text = query.get(name)
  if (!text) return
  const value = parseJson(text)
  check(value, 'object')
  return value
}

/**
 * The reply of a list endpoint: `{ [key]: rows, count, offset, total }`, by the request's `query`, `sort`, `offset` and
 * `count` (50 by default, 0 for all). Pass only the records and fields that the caller may see.
 */
export const paged = (request: HttpRequest, key: string, records: object[], sort?: FindOptions['sort']) => {
  const offset = wholeNumber(request, 'offset', 0)
  const count = wholeNumber(request, 'count', 50)
  const selector = jsonParameter(request, 'query') as Selector | undefined
  const options = { sort: (jsonParameter(request, 'sort') as FindOptions['sort']) ?? sort }
  // Not every row has an id of its own.
  const byId = new Map(records.map((row: { _id?: string }, place) => [row._id ?? String(place), row]))
  const collection = new Collection()
  collection.replaceAll([...byId].map(([_id, row]) => ({ ...row, _id })))
  try {
    const found = collection.find(selector, options).fetch()
    const rows = found.slice(offset, count ? offset + count : undefined).map(({ _id }) => byId.get(_id))
    return { [key]: rows, count: rows.length, offset, total: found.length }
  } catch {
    throw new ServerError(400, 'Invalid query')
  }
}

/** The same for a list that promises its rows alone. */
export const pagedRows = (request: HttpRequest, key: string, ...list: [object[], FindOptions['sort']?]) => {
  const { [key]: rows } = paged(request, key, ...list)
  return { [key]: rows }
}
