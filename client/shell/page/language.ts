import { ownUser } from '../../foundation/data/collections'
import { languages } from '../../foundation/language/languages'
import { isRtl, showLanguage, shownLanguage } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { autorun, ReactiveVar } from '../../platform/reactivity'

const chosen = new ReactiveVar(localStorage.getItem('userLanguage'))

/** How long the page waits for its texts, in ms. Then it starts in English, and changes when they arrive. */
const textsTimeout = 2000

/** Whether the texts of the user's language have loaded. */
export const isLanguageReady = new ReactiveVar(false)

/** Drops the parts of a tag that the catalogues don't distinguish: "zh-hans-cn" becomes "zh-hans". */
const normalise = (tag: string) => /[a-z]{2,3}-[a-z]{2,4}/.exec(tag)?.[0] ?? tag

/** Returns the catalogue's language for a tag, ignoring case: "pt-BR" for "pt-br". */
export const languageOf = (tag: string) =>
  Object.keys(languages).find((name) => name.toLowerCase() === tag.toLowerCase()) ?? tag.split('-')[0]

/** Chooses the language in this browser, for now and for later visits. */
export const setLanguage = (tag: string) => {
  const language = normalise(tag)
  localStorage.setItem('userLanguage', language)
  chosen.set(language)
}

/** The language for users who haven't chosen one. */
export const defaultUserLanguage = () => settings.get('Language') || normalise(navigator.language) || 'en'

export const startLanguage = () => {
  // For the administrator's custom scripts and the apps that show this page.
  Object.assign(window, { setLanguage, defaultUserLanguage })
  accounts.onLogout(() => {
    localStorage.removeItem('userLanguage')
    chosen.set(null)
  })
  autorun(() => {
    const language = ownUser()?.language
    if (language) setLanguage(language)
  })
  autorun(async () => {
    const tag = chosen.get() || (settings.cachedCollection.ready.get() && defaultUserLanguage())
    if (!tag) return
    await Promise.race([showLanguage(languageOf(tag)), new Promise((resolve) => setTimeout(resolve, textsTimeout))])
    isLanguageReady.set(true)
  })
  autorun(() => {
    const language = shownLanguage()
    const root = document.documentElement
    root.lang = language
    root.dir = isRtl(language) ? 'rtl' : 'ltr'
    root.classList.toggle('rtl', isRtl(language))
  })
}
