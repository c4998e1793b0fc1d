import { createSignal } from 'solid-js'
import { onChange, state } from '../state/store'
import type { Plural, Table, TableFile } from './table'
import { textKey } from './textKey'

/** A text that is read when it is drawn, so that it follows a change of language. */
export type LiveText = () => string

const files = import.meta.glob<{ default: TableFile }>(['./tables/*.json', '!**/*.{en,default}.json'])
const rightToLeft = ['ar', 'fa', 'he', 'ug']

const [table, setTable] = createSignal<Table>()
let locale = 'en'

/** Translates an English text and fills in its `%{name}` placeholders. Reactive. */
export const t = (english: string | Plural, values: Record<string, string | number | undefined> = {}) => {
  const found = table()?.[textKey(typeof english === 'string' ? english : english.other)] ?? english
  const text = typeof found === 'string' ? found : values.count === 1 ? found.one : found.other
  return text.replace(/%\{(\w+)\}/g, (placeholder, name) => String(values[name] ?? `[missing ${placeholder} value]`))
}

/** "pt-br" becomes "pt_BR", and "zh-Hant-TW" becomes "zh". */
export const localeName = (wish: unknown) => {
  const [language = '', region = ''] = typeof wish === 'string' ? wish.split(/[-_]/) : []
  if (language.length !== 2) return 'en'
  return language.toLowerCase() + (region.length === 2 ? `_${region.toUpperCase()}` : '')
}

/** The host page's wish comes first, then the server's setting, then the browser's. */
export const wishedLocale = () =>
  localeName(state.iframe.language || state.config.settings.language || navigator.language)

const fileOf = (name: string) => files[`./tables/i18n.${name}.json`]

/**
 * A region without a table of its own shows that of its language. Without one, or if it can't be loaded, the English
 * texts of the code show.
 */
export const changeLocale = async (name: string) => {
  locale = name
  const [language] = name.split('_')
  const file = await (fileOf(name) ?? fileOf(language))?.().catch(() => undefined)
  if (locale !== name) return
  setTable(file && Object.values(file.default)[0])
  // Most tables translate only a few texts, which leaves an English page.
  const isTranslated = t('Need help?') !== 'Need help?'
  document.documentElement.lang = isTranslated ? name.replace('_', '-') : 'en'
  document.documentElement.dir = isTranslated && rightToLeft.includes(language) ? 'rtl' : 'ltr'
}

export const chooseLocale = () => changeLocale(wishedLocale())

export const followLanguage = () => {
  const follow = () => wishedLocale() !== locale && chooseLocale()
  follow()
  onChange(follow)
}
