/*
 * Checks how dates are written under the user's clock preference, the server's formats, the
 * present time and the interface language. Ann is logged in and the texts are loaded before any
 * test, since the formats read her preferences and `timeAgo` needs the word for yesterday.
 * `configure` then sets the preference and formats for each case.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { accounts } from '../../platform/accounts'
import { autorun, flush } from '../../platform/reactivity'
import { Users } from '../data/collections'
import { settings } from '../settings'
import { fetchDateLocale } from './dateLocales'
import { DateFormat, startDates, today } from './dates'
import { languages } from './languages'
import { loadAllTexts, showLanguage } from './texts'

localStorage.setItem('pn-login', JSON.stringify({ userId: 'ann', token: 'secret' }))
accounts.start()
vi.stubGlobal('fetch', async () => Response.json({ yesterday: 'a day ago' }))
await loadAllTexts()

/**
 * Formats left out are set to undefined, so the built-in patterns such as 'LT' apply. The flush
 * lets the reactive values catch up before a test reads them.
 */
const configure = (clockMode?: number, formats: Record<string, string> = {}) => {
  Users.replaceAll([{ _id: 'ann', settings: { preferences: { clockMode } } }])
  for (const name of ['Time', 'TimeAndDate', 'Date']) settings.dict.set(`Message_${name}Format`, formats[name])
  flush()
}

afterEach(() => {
  vi.useRealTimers()
  configure()
})

const afternoon = new Date(2024, 4, 3, 15, 5)

test.each([
  [1, '3:05 PM', 'May 3, 2024 3:05 PM'],
  [2, '15:05', 'May 3, 2024 15:05'],
  [0, '15.05', '3.5.24 2024 Y 15.05'],
])('clock mode %i', (mode, time, dateAndTime) => {
  // Modes 1 and 2 must override these formats, while 0 has no clock of its own and uses them.
  // There 'YY' gives 24, a lone 'Y' gives 2024 and the bracketed one stays a letter.
  configure(mode, { Time: 'H.mm', TimeAndDate: 'D.M.YY Y [Y] H.mm' })
  expect(DateFormat.formatTime(afternoon)).toBe(time)
  expect(DateFormat.formatDateAndTime(afternoon)).toBe(dateAndTime)
})

test('a date follows its day and the setting', () => {
  const tomorrow = new Date(2024, 4, 4)
  configure(0, { Date: 'MMMM D, Y' })
  // The first day is asked for again after another one, so the single cached text must not be
  // returned for the wrong day.
  expect([afternoon, tomorrow, afternoon].map(DateFormat.formatDate)).toEqual([
    'May 3, 2024',
    'May 4, 2024',
    'May 3, 2024',
  ])
  // Same day, new pattern: the pattern is part of the cache key, so the text is made anew.
  configure(0, { Date: 'MMM Do [Do]' })
  expect(DateFormat.formatDate(afternoon)).toBe('May 3rd Do')
})

test.each([
  ['today', new Date(2024, 4, 3, 0, 0), '0:00'],
  ['just before midnight', new Date(2024, 4, 2, 23, 59), 'a day ago'],
  ['this week', new Date(2024, 3, 28), 'Sunday'],
  ['eight days ago', new Date(2024, 3, 25), 'Apr 25'],
  ['nearly a year ago', new Date(2023, 4, 4), 'May 4'],
  ['a year ago', new Date(2023, 4, 3), 'May 3 2023'],
])('timeAgo: %s', (_name, date, text) => {
  // Now is 3 May 2024, 15:05. Midnight of 3 May 2023 is just over a year back and gets its year, 4
  // May 2023 is not and goes without.
  vi.useFakeTimers({ now: afternoon, toFake: ['Date'] })
  configure(2)
  expect(DateFormat.timeAgo(date)).toBe(text)
})

test('what tells today from other days follows midnight', () => {
  // `setInterval` has to be faked before `startDates` calls it, or advancing the clock would not
  // tick the minute.
  vi.useFakeTimers({ now: new Date(2024, 4, 3, 23, 58, 30), toFake: ['Date', 'setInterval'] })
  startDates()
  const days: string[] = []
  const reader = autorun(() => days.push(today()))
  vi.advanceTimersByTime(60_000)
  flush()
  vi.advanceTimersByTime(60_000)
  flush()
  // The ticks fall at 23:59:30 and 00:00:30, so only the second sees Saturday. The entry from the
  // reader's first run is left out.
  expect(days.slice(1)).toEqual(['Fri May 03 2024', 'Sat May 04 2024'])
  reader.stop()
})

test('dates are written in the language of the texts, wherever the date library knows it', async () => {
  startDates()
  await showLanguage('pt-BR')
  // The date locale is imported after the language changes, so the result has to be polled for.
  await expect.poll(() => DateFormat.format(afternoon, 'dddd, LL')).toBe('sexta-feira, 3 de maio de 2024')
  await showLanguage('en')
  await expect.poll(() => DateFormat.format(afternoon, 'dddd, LL')).toBe('Friday, May 3, 2024')

  const found = await Promise.all(Object.keys(languages).map(async (code) => [code, await fetchDateLocale(code)]))
  // A language added without a date locale shows up here; its dates would be written in English.
  expect(found.filter(([, locale]) => !locale)).toEqual([['bas-CM', undefined]])
})
