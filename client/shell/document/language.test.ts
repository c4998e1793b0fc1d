/*
 * Starts the language handling once for the whole file, then drives it through the browser's
 * storage, the settings and the account, and reads the result from the root element or the
 * storage. The tests share this state, so their order counts: the first needs the stored "de", and
 * the last needs a storage without a choice.
 */
import { expect, test, vi } from 'vitest'
import { setSettings } from '../../../testing/given'
import { Users } from '../../foundation/data/collections'
import { languages } from '../../foundation/language/languages'
import { regionalLanguages } from '../../foundation/language/regionalLanguages'
import { settings } from '../../foundation/settings'
import { isSyncReady } from '../../foundation/users/ownUser'
import { accounts } from '../../platform/accounts'
import { flush } from '../../platform/reactivity'
import { defaultUserLanguage, isLanguageReady, setLanguage, startLanguage } from './language'

// Each text file that is asked for arrives as an empty object, so languages load without a server.
vi.stubGlobal('fetch', async () => Response.json({}))
// By another tab, since this page was opened.
localStorage.setItem('userLanguage', 'de')
// The imports have run before "de" was stored, so the module's first reading missed it. Only the
// reading inside `startLanguage` can find it.
startLanguage()

test('a page starts in the language that has been chosen in another tab meanwhile', async () => {
  await vi.waitUntil(() => isLanguageReady.get())
  expect(document.documentElement.lang).toBe('de')
})

test('the page is shown in the chosen language, as far as there are texts in it', async () => {
  const root = document.documentElement
  // The tag that is chosen, the language shown and its direction. "zh-hans-cn" is first cut to
  // "zh-hans", which has no regional texts of its own, and so ends as "zh".
  for (const [tag, language, direction] of [
    ['ar', 'ar', 'rtl'],
    ['de-de', 'de', 'ltr'],
    ['pt-BR', 'pt-BR', 'ltr'],
    ['zh-tw', 'zh-TW', 'ltr'],
    ['zh-hans-cn', 'zh', 'ltr'],
    ['he', 'he', 'rtl'],
  ]) {
    setLanguage(tag)
    await vi.waitFor(() => expect(root.lang).toBe(language))
    expect([root.dir, root.classList.contains('rtl')]).toEqual([direction, direction === 'rtl'])
  }
  expect(localStorage.getItem('userLanguage')).toBe('he')
  // Left in place, "he" would count as a choice in the last test and win over the server's
  // language.
  localStorage.removeItem('userLanguage')
})

test('all languages that are told apart by region are known from the start', () => {
  expect(Object.keys(languages).filter((tag) => tag.includes('-'))).toEqual(regionalLanguages)
})

test('what nobody has chosen here follows the account, then the server, and is stored all the same', () => {
  const stored = () => localStorage.getItem('userLanguage')
  const account = (language?: string) => {
    Users.replaceAll([{ _id: 'ann', language }])
    flush()
    return stored()
  }
  settings.cachedCollection.ready.set(true)
  setSettings({ Language: 'en' })
  expect(stored()).toBe('en')
  // The number becomes the text "7", and a tag that doesn't match the pattern is kept as it is.
  setSettings({ Language: 7 as never })
  expect([stored(), defaultUserLanguage()]).toEqual(['7', '7'])
  setSettings({ Language: 'nl' })
  expect(stored()).toBe('nl')

  localStorage.setItem('pn-login', JSON.stringify({ userId: 'ann', token: 'secret' }))
  accounts.start()
  isSyncReady.set(true)
  // A missing and an empty language both fall back to the server's "nl", because what was stored
  // for the account isn't marked as a choice.
  expect([account('de'), account(), account('fr'), account('')]).toEqual(['de', 'nl', 'fr', 'nl'])
  setLanguage('es')
  setSettings({ Language: 'en' })
  // The choice of "es" outlasts a change of the server's setting, but gives way when the account
  // gets a language.
  expect([stored(), account('de')]).toEqual(['es', 'de'])

  // Without the account, the stored "de" isn't taken for a choice, so the server's "en" returns.
  accounts.logout()
  flush()
  expect(stored()).toBe('en')
})
