import { check } from '../../../core/check'
import { ServerError } from '../../../core/errors'
import type { HttpRequest } from '../../../core/request'
import type { Stored, Table } from '../../../core/table'

export const requireRecord = <T extends Stored>(table: Table<T>, id: unknown) => {
  check(id, 'string')
  const record = table.findOne(id)
  if (!record) throw new ServerError('Not_found_or_not_allowed', 'Not found')
  return record
}

/** Changes the record with this id, or adds one if there is no id. Returns the id. */
export const saveRecord = <T extends Stored>(table: Table<T>, id: unknown, fields: Omit<T, '_id'>) => {
  if (!id) return table.insert(fields)._id
  const { _id } = requireRecord(table, id)
  table.update(_id, { $set: fields })
  return _id
}

/** Whether one of the texts contains what a query parameter searches for. */
export const mentions = ({ query }: HttpRequest, parameter: string, ...texts: (string | undefined)[]) =>
  texts
    .join('\n')
    .toLowerCase()
    .includes(query.get(parameter)?.toLowerCase() ?? '')
