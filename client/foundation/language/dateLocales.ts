const files = import.meta.glob<ILocale>('../../../node_modules/dayjs/esm/locale/*.js', { import: 'default' })

/** Languages whose dates go by another name there. */
const names: Record<string, string> = { no: 'nb', sr: 'sr-cyrl', ug: 'ug-cn' }

/** How a language writes dates; nothing for one that the date library doesn't know. */
export const fetchDateLocale = async (language: string) => {
  const tag = language.toLowerCase()
  const [file] = [names[tag] ?? tag, tag.split('-')[0]]
    .map((name) => files[`../../../node_modules/dayjs/esm/locale/${name}.js`])
    .filter(Boolean)
  return file?.()
}
