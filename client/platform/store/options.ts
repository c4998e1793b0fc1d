import { compare, type Fields, isFields, read } from './values'

export interface FindOptions {
  sort?: Record<string, 1 | -1> | [path: string, direction: 'asc' | 'desc'][]
  skip?: number
  limit?: number
  /** The fields to include or exclude. Readers of the query rerun only when the selected fields change. */
  fields?: Record<string, 0 | 1>
  reactive?: boolean
}

export type Order<T> = (a: T, b: T) => number

type Sort = NonNullable<FindOptions['sort']>

const keysOf = <T>(sort: Sort) =>
  (Array.isArray(sort) ? sort : Object.entries(sort)).map(([path, direction]) => {
    const names = path.split('.')
    return {
      at: names.length > 1 ? (record: T) => names.reduce<unknown>(read, record) : (record: T) => read(record, path),
      sign: direction === 'desc' || direction === -1 ? -1 : 1,
    }
  })

/** Missing values come first, then numbers, texts, lists and records, booleans, dates. */
export const orderBy = <T>(sort: Sort, otherwise: Order<T>): Order<T> =>
  keysOf<T>(sort).reduceRight<Order<T>>(
    (next, { at, sign }) =>
      (a, b) =>
        sign * compare(at(a), at(b)) || next(a, b),
    otherwise,
  )

/** Sorts many records. Reading each record's sort keys only once halves the time. */
export const sorted = <T>(records: T[], sort: Sort, order: Order<T>) => {
  const [first] = keysOf<T>(sort)
  if (!first) return records
  return records
    .map((record) => ({ record, value: first.at(record) }))
    .sort((a, b) => first.sign * compare(a.value, b.value) || order(a.record, b.record))
    .map(({ record }) => record)
}

/** Keeps only the values at the paths, or everything else. Paths descend into the items of arrays. */
const trim = (value: unknown, paths: string[][], keep: boolean): unknown => {
  if (Array.isArray(value)) {
    return value.map((item) => trim(item, paths, keep)).filter((item) => item !== undefined)
  }
  if (!isFields(value)) return keep ? undefined : value
  const kept = Object.entries(value).map(([name, inner]) => {
    const deeper = paths.filter((path) => path[0] === name).map((path) => path.slice(1))
    if (deeper.length > 0 && deeper.every((path) => path.length > 0)) return [name, trim(inner, deeper, keep)]
    return [name, deeper.length > 0 === keep ? inner : undefined]
  })
  return Object.fromEntries(kept.filter(([, inner]) => inner !== undefined))
}

export const projection = ({ _id, ...others }: Fields) => {
  const choices = Object.values(others).map(Boolean)
  const keep = choices[0] ?? Boolean(_id)
  if (choices.includes(!keep)) throw new Error('Fields are either taken in or left out')
  const paths = Object.keys(others).map((path) => path.split('.'))
  // The id comes along unless it is left out by name.
  if (Boolean(_id ?? true) === keep) paths.push(['_id'])
  return <T>(record: T) => trim(record, paths, keep) as T
}
