import { baseURI, requestURL } from '../../platform/host'
import { autorun, Dependency } from '../../platform/reactivity'
import { retry } from '../../platform/retry'
import { localStore } from '../../platform/storage'
import { settings } from '../settings'
import { addTexts, english } from './english'

type Texts = Record<string, string>

const fallbackLanguage = 'en'
const rightToLeft = ['ar', 'dv', 'fa', 'he', 'ku', 'ps', 'sd', 'ug', 'ur', 'yi']

const catalogues = new Map([[fallbackLanguage, english]])
const requests = new Map<string, Promise<void>>()
let allTexts: Promise<void> | undefined
let customTexts: Record<string, Texts> = {}
const appTexts = new Map<string, Texts>()
let wanted = fallbackLanguage
let shown = fallbackLanguage
/** One dependency for all texts, because any change affects most of them. */
const changed = new Dependency()

/** Only a 404 says that there are none. A busy server, or a network that asks for a login, has them later. */
const fetchTexts = async (address: URL | string) => {
  const texts = await retry(async (): Promise<Texts | undefined> => {
    const answer = await fetch(address)
    if (answer.ok) return answer.json()
    if (answer.status !== 404) throw new Error(`${answer.status} at ${address}`)
  })
  if (!texts) throw new Error(`No texts at ${address}`)
  return texts
}

/** Loads the texts of a language from the server, once. Rejects if it has none. English comes with the code. */
export const loadTexts = async (language: string) => {
  if (language === fallbackLanguage) return
  let request = requests.get(language)
  if (!request) {
    request = fetchTexts(requestURL(`languages/${encodeURIComponent(language)}.json`)).then((texts) => {
      catalogues.set(language, texts)
      changed.changed()
    })
    requests.set(language, request)
  }
  return request
}

/**
 * Loads the English texts that no loaded module names, such as the labels of the server's settings. `t` does so by
 * itself when it lacks a key; await it where such a text is computed only once.
 */
export const loadAllTexts = () => {
  allTexts ??= fetchTexts(new URL('languages/en.json', baseURI))
    .then((texts) => {
      addTexts(texts)
      changed.changed()
    })
    .catch(console.error)
  return allTexts
}

/** Waits for texts, but no longer than 2 s: while the server is out of reach, they don't come. */
export const textsOrTimeout = (loading: Promise<void>) =>
  Promise.race([loading, new Promise<void>((resolve) => setTimeout(resolve, 2000))])

/** Adds the texts that an installed app brings for a language. */
export const addAppTexts = (language: string, texts: Texts) => {
  appTexts.set(language, { ...appTexts.get(language), ...texts })
  changed.changed()
}

/** Switches to another language once its texts have loaded. Missing texts fall back to English. */
export const showLanguage = async (language: string) => {
  wanted = language
  await loadTexts(language).catch(console.error)
  if (wanted !== language) return
  shown = language
  changed.changed()
}

/** The language that the texts are shown in now. Reactive. */
export const shownLanguage = () => {
  changed.depend()
  return shown
}

const find = (language: string, keys: string[]) => {
  for (const code of [language, fallbackLanguage]) {
    for (const key of keys) {
      for (const texts of [customTexts[code], catalogues.get(code), appTexts.get(code)]) {
        // Keys can be any string, and "constructor" would find a function.
        if (typeof texts?.[key] === 'string') return texts[key]
      }
    }
  }
  if (keys[0] && !allTexts) {
    console.debug(`Loading all texts for "${keys.at(-1)}"`)
    loadAllTexts()
  }
}

/**
 * Makes a readable fallback from a key that no catalogue holds, such as "Yes_clear_all" or "error-invalid-room": whoever
 * meets it wants to read it. Whoever looks for the key itself finds it in the console.
 */
const readable = (key: string) => {
  if (/^error(-[a-z\d]+)+$/.test(key)) return `${key[6].toUpperCase()}${key.slice(7).replaceAll('-', ' ')}`
  return /^[a-z\d-]+(_[a-z\d-]+)+$/i.test(key) ? key.replaceAll('_', ' ') : key
}

/** The candidate keys for a count and a context, most specific first. */
const forms = (key: string, { count, context }: Record<string, unknown>) => {
  const keys = context ? [`${key}_${context}`, key] : [key]
  return count === undefined || count === 1 ? keys : keys.flatMap((form) => [`${form}_plural`, form])
}

/**
 * The text of a key in the language that is shown. Reactive.
 *
 * Plain values fill the text's "%s" in their order. An object fills its named places ("__name__"); in it, `count`
 * chooses the plural, `context` a variant such as "female", and `lng` another language. Values go in as they are:
 * escape them where the text is markup.
 */
export const t = (key: string, ...values: unknown[]): string => {
  changed.depend()
  const [named] = values as [Record<string, unknown>]
  if (named instanceof Object) {
    const text = find(String(named.lng ?? shown), forms(key, named)) ?? readable(key)
    return text.replace(/__([a-z]\w*?)__/gi, (place, name) => (name in named ? String(named[name] ?? '') : place))
  }
  const rest = [...values]
  return (find(shown, [key]) ?? readable(key)).replace(/%s/g, (place) => (rest.length ? String(rest.shift()) : place))
}

/** Whether a key has a translation. Reactive. */
export const hasText = (key: string) => {
  changed.depend()
  return find(shown, [key]) !== undefined
}

/** What somebody outside has written as a label: the key of a text, or words that stay as they are. Reactive. */
export const labelText = (label: string) => (hasText(label) ? t(label) : label)

export const isRtl = (language = localStore.get('userLanguage') || 'en-US') =>
  rightToLeft.includes(language.split('-')[0].toLowerCase())

/** Applies the administrator's custom translations to all languages, including those loaded later. */
export const applyCustomTranslations = () => {
  const setting = settings.get('Custom_Translations')
  try {
    customTexts = (typeof setting === 'string' && setting.trim() && JSON.parse(setting)) || {}
    changed.changed()
  } catch (error) {
    console.error('Invalid setting Custom_Translations', error)
  }
}

/** Keeps the custom translations up to date. */
export const startTexts = () => {
  autorun(applyCustomTranslations)
}
