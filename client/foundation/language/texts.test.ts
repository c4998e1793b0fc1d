/*
 * Runs the text functions against a stubbed `fetch` that serves small catalogues from memory.
 * `startTexts` runs once for the whole suite, and the module under test keeps its loaded
 * catalogues, pending requests and shown language from one test to the next. After each test only
 * the custom translations and the language are put back. The order therefore matters: the first
 * test loads the full English list, on which later cases such as "Created" rely.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { setSettings } from '../../../testing/given'
import { autorun, flush } from '../../platform/reactivity'
import { hasText, isRtl, loadTexts, showLanguage, startTexts, t } from './texts'

/**
 * German has no `message_counter_plural` on purpose, so that a test can see which fallback wins.
 */
const catalogues: Record<string, Record<string, string>> = {
  en: {
    Cancel: 'Cancel',
    IS_TYPING: 'Named by the server',
    Created: 'Created at %s by %s',
    joined: '__user__ joined __room__',
    message_counter: '__counter__ message',
    message_counter_plural: '__counter__ messages',
    is_typing: 'is typing',
    is_typing_female: 'is typing (she)',
  },
  de: { Cancel: 'Abbrechen', message_counter: '__counter__ Nachricht' },
  nl: { Cancel: 'Annuleren' },
}

// An address outside `languages/` or a language not listed above gets a 404, the one status that
// `fetchTexts` takes as final instead of trying again.
vi.stubGlobal('fetch', async (address: URL | string) => {
  const language = String(address).match(/languages\/(.+)\.json$/)?.[1] ?? ''
  return catalogues[language] ? Response.json(catalogues[language]) : new Response('', { status: 404 })
})

/**
 * With `undefined`, `applyCustomTranslations` falls back to an empty object, which removes all
 * custom texts.
 */
const custom = (value?: string) => {
  setSettings({ Custom_Translations: value })
}

startTexts()

afterEach(async () => {
  custom(undefined)
  await showLanguage('en')
})

// Works only while the full list has not been requested yet, since `allTexts` is set once. The
// first run shows the readable form "IS TYPING"; the arriving list then triggers the second.
test('a key that no module names loads all English texts, and its readers update', async () => {
  let text = ''
  const run = autorun(() => (text = t('IS_TYPING')))
  await expect.poll(() => text).toBe('Named by the server')
  run.stop()
})

// Each row holds a name, the arguments of `t` and the expected text. A count of 0 tries
// `message_counter_plural` first, while 1 looks up the plain key only. "constructor" finds an
// inherited function, which `find` skips because it is not a string.
test.each([
  ['plain values in their order, never read again for places', ['Created', '%s', '$&'], 'Created at %s by $&'],
  ['more places than values', ['Created', 1], 'Created at 1 by %s'],
  ['named places, never read again either', ['joined', { user: '__room__', room: 'b' }], '__room__ joined b'],
  ['no plain values once an object is there', ['Created', { a: 1 }, 'b'], 'Created at %s by %s'],
  ['one', ['message_counter', { counter: 1, count: 1 }], '1 message'],
  ['none', ['message_counter', { counter: 0, count: 0 }], '0 messages'],
  ['a variant', ['is_typing', { context: 'female' }], 'is typing (she)'],
  ['a variant that nobody wrote', ['is_typing', { context: 'male' }], 'is typing'],
  ['a key that nobody wrote a text for', ['Yes_clear_all'], 'Yes clear all'],
  ['a code that nobody wrote a text for', ['error-invalid-room'], 'Invalid room'],
  ['what is no key at all', ['Team __A_ 5%'], 'Team __A_ 5%'],
  ['a word that every object knows', ['constructor'], 'constructor'],
] as [string, [string, ...unknown[]], string][])('t: %s', (_, [key, ...values], text) => {
  expect(t(key, ...values)).toBe(text)
})

// Dutch is asked for first but is no longer `wanted` when it arrives, so the reader must never see
// "Annuleren". The set ignores repeated runs, as a catalogue that lands also notifies readers.
test('texts follow the language once it is here, and fall back to English', async () => {
  const seen: string[] = []
  const run = autorun(() => seen.push(t('Cancel')))
  const late = showLanguage('nl')
  await showLanguage('de')
  await late
  flush()
  run.stop()
  expect(new Set(seen)).toEqual(new Set(['Cancel', 'Abbrechen']))
  expect(t('is_typing')).toBe('is typing')
  // Both forms of the key are tried in German before English gets its turn, so the German singular
  // beats the English plural.
  expect(t('message_counter', { counter: 2, count: 2 })).toBe('2 Nachricht')
  expect(t('Cancel', { lng: 'nl' })).toBe('Annuleren')
})

// `loadTexts` passes the failure on, whereas `showLanguage` logs it and switches all the same;
// each lookup then falls through to English.
test('a language without texts is refused, and shown in English', async () => {
  await expect(loadTexts('fr')).rejects.toThrow()
  vi.spyOn(console, 'error').mockImplementationOnce(() => {})
  await showLanguage('fr')
  expect(t('Cancel')).toBe('Cancel')
})

test('a language that the server could not give at once still comes', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // The 503 throws by its status, and the login page fails as JSON despite its status 200. Both
  // count as passing failures, so the third request reaches the catalogue.
  const answers = [new Response('Busy', { status: 503 }), new Response('<p>Log in to the hotel first</p>')]
  const { fetch } = globalThis
  vi.stubGlobal('fetch', async (address: URL) => answers.shift() ?? fetch(address))
  catalogues.es = { Cancel: 'Cancelar' }
  showLanguage('es')
  await expect.poll(() => t('Cancel')).toBe('Cancelar')
  // Puts the suite's own stub back by hand, because `vi.unstubAllGlobals` would bring back the
  // real `fetch`.
  vi.stubGlobal('fetch', fetch)
})

test("the administrator's own texts lie over every catalogue for as long as the setting holds them", async () => {
  custom('{"en": {"Cancel": "Never mind"}, "de": {"Cancel": "Lass gut sein"}}')
  expect(t('Cancel')).toBe('Never mind')
  expect(hasText('Own')).toBe(false)
  await showLanguage('de')
  expect(t('Cancel')).toBe('Lass gut sein')

  const complaint = vi.spyOn(console, 'error').mockImplementationOnce(() => {})
  // `JSON.parse` throws before `customTexts` is assigned, so the last valid texts stay in force.
  custom('{"de": ')
  expect(complaint).toHaveBeenCalledWith('Invalid setting Custom_Translations', expect.anything())
  expect(t('Cancel')).toBe('Lass gut sein')

  // A new value replaces the old one as a whole: the German override is gone, and "Own" is found
  // through the English fallback while German is shown.
  custom('{"en": {"Own": "Our own"}}')
  expect(t('Cancel')).toBe('Abbrechen')
  expect(hasText('Own')).toBe(true)
})

test('isRtl', () => {
  localStorage.removeItem('userLanguage')
  // Only the part before the hyphen counts, in any case. `undefined` triggers the default, which
  // is "en-US" while nothing is stored.
  expect(['fa-IR', 'AR', 'en', undefined].map((language) => isRtl(language))).toEqual([true, true, false, false])
  localStorage.setItem('userLanguage', 'he')
  expect(isRtl()).toBe(true)
  localStorage.removeItem('userLanguage')
})
