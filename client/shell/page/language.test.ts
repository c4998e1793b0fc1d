/*
 * Feeds a list of language tags to `setLanguage` and reads language and direction back from the
 * root element, where `startLanguage` has set up their upkeep.
 */
import { expect, test, vi } from 'vitest'
import { setLanguage, startLanguage } from './language'

test('the page is shown in the chosen language, as far as there are texts in it', async () => {
  vi.stubGlobal('fetch', async () => Response.json({}))
  const root = document.documentElement
  startLanguage()
  // "zh-hans-cn" is first cut to "zh-hans", which no catalogue has, so "zh" is left.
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
  localStorage.removeItem('userLanguage')
})
