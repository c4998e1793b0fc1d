const files = import.meta.glob<ILocale>('../../../node_modules/dayjs/esm/locale/*.js', { import: 'default' })

/** Languages that the date library knows under another name. */
const names: Record<string, string> = { no: 'nb', sr: 'sr-cyrl', ug: 'ug-cn' }

/** Loads the date locale of a language. Returns undefined if the date library has none. */
export const fetchDateLocale = async (language: string) => {
  const tag = language.toLowerCase()
  const [file] = [names[tag] ?? tag, tag.split('-')[0]]
    .map((name) => files[`../../../node_modules/dayjs/esm/locale/${name}.js`])
    .filter(Boolean)
  return file?.()
}
