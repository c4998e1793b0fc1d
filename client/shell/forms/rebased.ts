import { equal, type Fields, isFields, mapValues } from '../../platform/store/values'

export const filterValues = <Value>(record: Record<string, Value>, keep: (value: Value, name: string) => unknown) =>
  Object.fromEntries(Object.entries(record).filter(([name, value]) => keep(value, name)))

const areTexts = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((item) => typeof item === 'string')

const rebasedValue = (edited: unknown, before: unknown, now: unknown): unknown => {
  if (equal(edited, before)) return now
  if (isFields(edited) && isFields(before) && isFields(now)) return rebased(edited, before, now)
  if (!areTexts(edited) || !areTexts(before) || !areTexts(now)) return edited
  const kept = now.filter((text) => edited.includes(text) || !before.includes(text))
  return [...new Set([...kept, ...edited.filter((text) => !before.includes(text))])]
}

/** A record as it is `now`, with what was edited since `before` laid over it. In a list of texts, each counts by itself. */
export const rebased = <Values extends Fields>(edited: Values, before: Values, now: Values): Values =>
  Object.fromEntries(
    Object.keys({ ...now, ...edited }).map((name) => [name, rebasedValue(edited[name], before[name], now[name])]),
  ) as Values

/** What the user has made of one value. */
interface Edit {
  value: unknown
  /** What would stand there without him. */
  before: unknown
  /** Written by him, so it is kept if the form is left. */
  isText?: boolean
  /** Kept from an earlier visit. */
  isEarlier?: boolean
}

export type Edits = Record<string, Edit>

/** The edits of a record as it is `now`, without those that change nothing. */
export const rebasedEdits = (edits: Edits, now: Fields): Edits => {
  const laidOver = mapValues(edits, (edit, name) => ({
    ...edit,
    value: rebasedValue(edit.value, edit.before, now[name]),
    before: rebasedValue(edit.before, edit.value, now[name]),
  }))
  return filterValues(laidOver, ({ value }, name) => !equal(value, now[name]))
}
