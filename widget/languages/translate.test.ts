/*
 * Checks how a wished locale becomes a table of texts, and how the page's language and direction
 * follow from it. The cases share the module-level table and locale of `translate`, so each one
 * starts from English only because the hook below resets them. The last test reads the widget's
 * own source instead of running it, and compares the texts handed to `t` with the English table.
 */
import { afterEach, expect, test } from 'vitest'
import english from './tables/i18n.en.json'
import { changeLocale, localeName, t } from './translate'

// The promise is returned, so vitest waits until the English state is back before the next test.
afterEach(() => changeLocale('en'))

test.each([
  ['pt-br', 'pt_BR'],
  ['FR', 'fr'],
  ['zh-Hant-TW', 'zh'],
  ['fil', 'en'],
  [7, 'en'],
])('the wish %j means the locale %s', (wish, name) => expect(localeName(wish)).toBe(name))

test('values are put in literally, and the count chooses the form', async () => {
  const plural = english.en.count_new_messages_since_since_47c9d2a0
  // In a plain replacement string `$&` would insert the matched placeholder. `t` replaces through
  // a function, which puts the value in as it is.
  expect(t(plural, { count: 1, since: '$&' })).toBe('One new message since $&')
  expect(t(plural, { count: 0 })).toBe('0 new messages since [missing %{since} value]')
  await changeLocale('de')
  expect(t(plural, { count: 2, since: 'gestern' })).toMatch(/^2 neue Nachrichten.*gestern/)
})

test('a locale without a table shows English, and a table that comes late does not win', async () => {
  await changeLocale('ar')
  expect(document.documentElement.dir).toBe('rtl')
  // "it" starts to load, then "en_GB" overwrites `locale`. When the Italian table arrives, its
  // name no longer matches and it is dropped. The Arabic page before shows that `dir` goes back to
  // "ltr" as well.
  await Promise.all([changeLocale('it'), changeLocale('en_GB')])
  expect([t('Yes'), document.documentElement.lang, document.documentElement.dir]).toEqual(['Yes', 'en', 'ltr'])
})

test.each([
  ['de_DE', 'Ja', 'de-DE', 'ltr'],
  ['pt_BR', 'Sim', 'pt-BR', 'ltr'],
  ['ar_EG', 'نعم', 'ar-EG', 'rtl'],
])('a browser set to %s reads the texts of its region, or else of its language', async (name, yes, lang, dir) => {
  await changeLocale(name)
  expect([t('Yes'), document.documentElement.lang, document.documentElement.dir]).toEqual([yes, lang, dir])
})

test('the texts in the code are those of the tables, to the letter', () => {
  const sources = import.meta.glob<string>(['../**/*.{ts,tsx}', '!**/*.{test,journey}.ts', '!**/node_modules/**'], {
    query: '?raw',
    import: 'default',
    eager: true,
  })
  // Finds only literals written directly in the call; a text passed through a variable goes
  // unchecked.
  const used = Object.values(sources).flatMap((source) =>
    Array.from(source.matchAll(/\bt\(\s*(['"])(.+?)\1/g), ([, , text]) => text),
  )
  const known: unknown[] = Object.values(english.en)
  expect(used.length).toBeGreaterThan(60)
  expect(used.filter((text) => !known.includes(text))).toEqual(['Would you like a copy if this chat emailed'])
})
