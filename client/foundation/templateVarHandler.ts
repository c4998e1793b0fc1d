const places = /#\{([\w-]+)\}/g

/** Fills the "#{name}" placeholders of a text from a record, or returns the field that the text names. */
export const templateVarHandler = (text: string, record: Record<string, unknown>): unknown => {
  const names = Array.from(text.matchAll(places), ([, name]) => name)
  if (names.length === 0) return Object.hasOwn(record, text) ? record[text] : undefined
  if (names.every((name) => Object.hasOwn(record, name))) return text.replace(places, (_, name) => String(record[name]))
}
