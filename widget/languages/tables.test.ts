/*
 * Checks all translation tables against the English one: the files present, their keys, plural
 * forms and placeholders, the script of their letters, and the page language that follows from
 * them. The tables are loaded once, and most tests run once per locale on the lists built at the
 * top. A string equal to the English one counts as untranslated.
 */
import { expect, test } from 'vitest'
import type { Table, TableFile } from './table.ts'
import { textKey } from './textKey.ts'
import { changeLocale } from './translate.ts'

const files = import.meta.glob<TableFile>('./tables/*.json', { eager: true, import: 'default' })
/**
 * Undefined for a name without a file, which the first test turns into a failed comparison instead
 * of a crash.
 */
const fileOf = (name: string) => files[`./tables/i18n.${name}.json`]
const tableOf = (locale: string) => fileOf(locale)[locale]
const english = tableOf('en')

/**
 * The keys are Unicode script names, as they go into a regular expression below. Japanese mixes
 * three, parted by spaces.
 */
const localesByScript = {
  Latin: `af az bs ca cs cy da de de_AT en eo es et eu fi fr hr hu id it ku lt lv ms_MY nl no pl pt pt_BR ro
    sk_SK sl_SI sq sv tr vi_VN`,
  Arabic: 'ar fa ug',
  Cyrillic: 'be_BY bg mn ru sr uk',
  Greek: 'el',
  Han: 'zh zh_HK zh_TW',
  'Han Hiragana Katakana': 'ja',
  Hangul: 'ko',
  Hebrew: 'he',
  Khmer: 'km',
  Lao: 'lo',
  Tamil: 'ta_IN',
  Thai: 'th_TH',
}
const locales = Object.entries(localesByScript).flatMap(([scripts, names]) =>
  names.split(/\s+/).map((locale) => ({ locale, scripts: scripts.split(' ') })),
)
const translated = locales.filter(({ locale }) => locale !== 'en')

/** Every string of a table by its key; a plural's forms stand under `key.one` and `key.other`. */
function strings(table: Table): [string, string][] {
  return Object.entries(table).flatMap(([key, text]): [string, string][] =>
    typeof text === 'string' ? [[key, text]] : Object.entries(text).map(([form, words]) => [`${key}.${form}`, words]),
  )
}

/** What a translation must carry over: placeholders, bold marks, the arrow, and the word that becomes the logo. */
const marks = (table: Table) =>
  strings(table).map(([key, text]) => [
    key,
    text
      .replace('←', '→')
      .match(/%\{\w+\}|[%{}<>*→]|Parlonet/g)
      ?.sort(),
  ])

const englishStrings = new Map(strings(english))
const translations = (locale: string) =>
  strings(tableOf(locale)).filter(([key, text]) => text !== englishStrings.get(key))

test('there is a file for each of the 56 locales, and a default one in English', () => {
  expect(locales).toHaveLength(56)
  expect(Object.keys(files)).toHaveLength(57)
  for (const { locale } of locales) expect(Object.keys(fileOf(locale) ?? {})).toEqual([locale])
  expect(fileOf('default')).toEqual({ en: english })
})

// A plural goes by its `other` form. The comparison of lists also checks the order, so a new text
// must be put in its sorted place.
test('every English text stands under its own key, in order', () => {
  const keys = Object.values(english).map((text) => textKey(typeof text === 'string' ? text : text.other))
  expect(Object.keys(english)).toEqual(keys.sort())
})

test.each(translated)('$locale has the keys, plural forms and placeholders of the English table', ({ locale }) => {
  expect(marks(tableOf(locale))).toEqual(marks(english))
  expect(strings(tableOf(locale)).filter(([, text]) => !text || text !== text.trim())).toEqual([])
})

test.each(translated)('$locale is translated, in its own script', ({ locale, scripts }) => {
  // The lookahead rejects the scripts of the locale, so the pattern finds a letter from any other
  // one: a Latin "a" in a Greek text, for instance.
  const ownLetters = scripts.map((script) => `\\p{Script_Extensions=${script}}`).join('')
  const foreignLetter = new RegExp(`(?![${ownLetters}])\\p{Letter}`, 'u')
  // Placeholders and names stay in Latin letters in every table, so they are taken out before the
  // search.
  const words = (text: string) => text.replace(/%\{\w+\}|Parlonet|GDPR/g, '')

  expect(translations(locale).length).toBeGreaterThanOrEqual(10)
  expect(translations(locale).filter(([, text]) => foreignLetter.test(words(text)))).toEqual([])
})

test.each(translated)('$locale sets the language of the page only if it translates nearly all', async ({ locale }) => {
  await changeLocale(locale)
  const { lang, dir } = document.documentElement
  // With 61 strings of its own `pt_BR` must give "pt-BR", with 60 still "en".
  const isWhole = translations(locale).length > 60
  expect(lang).toBe(isWhole ? locale.replace('_', '-') : 'en')
  expect(dir).toBe(lang === 'ar' || lang === 'fa' ? 'rtl' : 'ltr')
})

test('instructions for removing personal data name the menu items as their language shows them', () => {
  const key = 'go_to_menu_options_forget_remove_my_personal_data__99c40934'
  const own = translated.filter(({ locale }) => tableOf(locale)[key] !== english[key])

  // Without this check the loop below could run over nothing and pass.
  expect(own).not.toEqual([])
  for (const { locale } of own) {
    const table = tableOf(locale)
    const onward = ['ar', 'fa'].includes(locale) ? '←' : '→'
    expect(table[key]).toContain(
      `**${table[textKey('Options')]} ${onward} ${table[textKey('Forget/Remove my data')]}**`,
    )
  }
})
