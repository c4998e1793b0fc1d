import { compileSelector, type Selector } from '../../client/platform/store/selector'
import { equal } from '../../client/platform/store/values'
import type { Connection, Subscription } from './connection'
import type { Stored, Table } from './table'

/** The records of a table that a publication keeps up to date in a client's collection. */
interface Published {
  collection: string
  table: Pick<Table<Stored>, 'find' | 'onChange'>
  selector?: Selector
  /** By default all of them. */
  fields?: string[]
}

/** Runs again after each login and logout. Returns nothing to publish nothing, and throws to refuse. */
export type Publication = (this: Connection, ...params: unknown[]) => Published | undefined

type Fields = Record<string, unknown>

/** Two subscriptions of one client are not merged, so they should not cover the same records. */
export const publicationSubscription = (
  connection: Connection,
  publication: Publication,
  params: unknown[],
): Subscription => {
  const sent = new Map<string, Fields>()
  let collection = ''
  let stopWatching = () => {}

  const put = ({ _id: id, ...record }: Stored, names?: string[]) => {
    const entries = Object.entries(record).filter(([name]) => !names || names.includes(name))
    const now: Fields = Object.fromEntries(entries)
    const before = sent.get(id)
    sent.set(id, now)
    if (!before) return connection.send({ msg: 'added', collection, id, fields: now })
    const changed = entries.filter(([name, value]) => !equal(value, before[name]))
    const cleared = Object.keys(before).filter((name) => !(name in now))
    if (changed.length + cleared.length === 0) return
    const fields = Object.fromEntries(changed)
    connection.send({ msg: 'changed', collection, id, fields, ...(cleared.length > 0 && { cleared }) })
  }

  const remove = (id: string) => {
    if (sent.delete(id)) connection.send({ msg: 'removed', collection, id })
  }

  const stop = () => {
    stopWatching()
    for (const id of sent.keys()) remove(id)
  }

  const refresh = () => {
    const published = publication.apply(connection, params)
    if (!published) return stop()
    const { table, selector = {}, fields } = published
    const records = table.find(selector)
    const ids = new Set(records.map(({ _id }) => _id))
    for (const id of sent.keys()) if (!ids.has(id)) remove(id)
    collection = published.collection
    for (const record of records) put(record, fields)

    const matches = compileSelector(selector)
    stopWatching()
    stopWatching = table.onChange((action, record) => {
      if (action !== 'removed' && matches(record)) put(record, fields)
      else remove(record._id)
    })
  }

  return { refresh, stop }
}
