/*
 * Computes the record that results from a change in the server's update language. `applyChange`
 * either takes the change as the whole new record or turns each operator and operand into an edit,
 * finds the path with `locate` and lets `alter` apply it. The edits build on each other, and
 * whatever they don't touch stays the same object as before. `demandedFields` supplies the
 * starting record when an upsert has to insert.
 */
import { choices, compileSelector, conditions, isOperators, type Selector } from './selector'
import { equal, type Fields, isFields, read } from './values'

/** A whole new record, or operators such as `$set` on dotted paths. */
export type Change = Fields

type Edit = (value: unknown) => unknown

/** Copies along the path only. An edit that returns undefined removes the field. */
const alter = (holder: unknown, [name, ...rest]: string[], edit: Edit): unknown => {
  const before = read(holder, name)
  const now = rest.length > 0 ? alter(before, rest, edit) : edit(before)
  // An edit that returns its input leaves every level above untouched too. Unsetting
  // 'no.such.field' therefore creates no empty records on the way.
  if (now === before) return holder
  if (Array.isArray(holder)) {
    if (!/^\d+$/.test(name)) throw new Error(`A list has no field ${name}`)
    const copy = [...holder]
    // A list item is never taken out by its index; null takes its place so that later items keep
    // their positions.
    copy[Number(name)] = now ?? null
    return copy
  }
  if (holder !== undefined && holder !== null && !isFields(holder)) throw new Error(`Only records have a field ${name}`)
  if (now !== undefined) return { ...holder, [name]: now }
  const { [name]: _, ...others } = holder as Fields
  return others
}

const listOf = (value: unknown): unknown[] => {
  // A missing field counts as an empty list, but null is refused.
  if (value !== undefined && !Array.isArray(value)) throw new Error('This change needs a list')
  return value ?? []
}

const numberOf = (value: unknown) => {
  if (typeof value !== 'number') throw new Error('$inc needs numbers')
  return value
}

const operators: Record<string, (operand: unknown) => Edit> = {
  $set: (value) => () => value,
  $setOnInsert: (value) => () => value,
  $unset: () => () => undefined,
  $inc: (amount) => (value) => numberOf(value ?? 0) + numberOf(amount),
  $addToSet: (added) => (value) => {
    const list = listOf(value)
    // Returning `value` itself, not an equal copy, marks the record as unchanged.
    return list.some((item) => equal(item, added)) ? value : [...list, added]
  },
  $pull: (unwanted) => {
    // Either the item itself is described, or its fields are.
    const hasFields = isFields(unwanted) && !isOperators(unwanted)
    // Selectors describe fields, so a plain value or an operator is tested on a wrapper: 'ann'
    // becomes `{ item: 'ann' }`.
    const matches = compileSelector(hasFields ? unwanted : { item: unwanted })
    return (value) => {
      const list = listOf(value)
      const kept = list.filter((item) => !matches(hasFields ? (item as object) : { item }))
      return kept.length === list.length ? value : kept
    }
  },
}

/** Replaces the "$" in a path like "urls.$.seen" with the index of the item that the selector matched. */
const locate = (path: string, record: Fields, selector: Selector) => {
  const names = path.split('.')
  const position = names.indexOf('$')
  if (position < 0) return names
  const list = names.slice(0, position)
  const prefix = list.join('.')
  const about = conditions(selector).filter(([key]) => key === prefix || key.startsWith(`${prefix}.`))
  const matches = compileSelector({ $and: about.map(([key, condition]) => ({ [key]: condition })) })
  const items = listOf(list.reduce(read, record))
  // Each item is tested as if it were alone in its list, so all conditions must hold for the same
  // one. With 'urls.url': 'two', the second item matches and "urls.$.seen" becomes "urls.1.seen".
  const index = about.length > 0 ? items.findIndex((item) => matches(alter({}, list, () => [item]) as Fields)) : -1
  if (index < 0) throw new Error(`The selector matches no item for ${path}`)
  return names.with(position, String(index))
}

/** Returns the changed record, without mutating the original. */
export const applyChange = <T extends Fields>(record: T, change: Change, selector: Selector, inserting = false): T => {
  const names = Object.keys(change)
  // One operator is enough to leave this branch; a plain name beside it is then refused below.
  if (!names.some((name) => name.startsWith('$'))) {
    if (change._id !== undefined && record._id !== undefined && change._id !== record._id)
      throw new Error('An _id stays')
    return { ...change, _id: record._id ?? change._id } as unknown as T
  }
  let changed: unknown = record
  for (const name of names) {
    if (!Object.hasOwn(operators, name)) throw new Error(`Changes cannot use ${name}`)
    if (name === '$setOnInsert' && !inserting) continue
    for (const [path, operand] of Object.entries(change[name])) {
      // The path is located in the record as changed so far, so an earlier edit can affect which
      // item "$" means.
      changed = alter(changed, locate(path, changed as T, selector), operators[name](operand))
    }
  }
  if (record._id !== undefined && (changed as T)._id !== record._id) throw new Error('An _id stays')
  return changed as T
}

/** What an upsert starts from when it finds nothing: the values that its selector demands. */
export const demandedFields = (selector: Selector) =>
  conditions(selector).reduce<Fields>((record, [path, condition]) => {
    const values = choices(condition)
    // A condition that allows several values, like `$in` with two, demands none of them and is
    // left out. A dotted path builds nested records: 'u._id' gives `{ u: { _id: 'ann' } }`.
    return values?.length === 1 ? (alter(record, path.split('.'), () => values[0]) as Fields) : record
  }, {})
