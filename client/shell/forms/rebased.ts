import { equal, type Fields, isFields } from '../../platform/store/values'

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
