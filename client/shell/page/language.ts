import { ownUser } from '../../foundation/data/collections'
import { languages } from '../../foundation/language/languages'
import { isRtl, showLanguage, shownLanguage } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { autorun, ReactiveVar } from '../../platform/reactivity'

const chosen = new ReactiveVar(localStorage.getItem('userLanguage'))

/** How long the page waits for its texts, in ms. Then it starts in English, and changes when they arrive. */
const patience = 2000

/** Whether the page's texts are those that this person reads. */
export const isLanguageReady = new ReactiveVar(false)

/** A tag without what the texts don't tell apart: "zh-hans-cn" is "zh-hans". */
const normalise = (tag: string) => /[a-z]{2,3}-[a-z]{2,4}/.exec(tag)?.[0] ?? tag

/** The language in which there are texts for a tag, however its region is written: "pt-BR" for "pt-br". */
export const languageOf = (tag: string) =>
  Object.keys(languages).find((name) => name.toLowerCase() === tag.toLowerCase()) ?? tag.split('-')[0]

/** Chooses the language in this browser, for now and for later visits. */
export const setLanguage = (tag: string) => {
  const language = normalise(tag)
  localStorage.setItem('userLanguage', language)
  chosen.set(language)
}

/** What those see who have chosen none. */
export const defaultUserLanguage = () => settings.get('Language') || normalise(navigator.language) || 'en'

export const startLanguage = () => {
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
    await Promise.race([showLanguage(languageOf(tag)), new Promise((resolve) => setTimeout(resolve, patience))])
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
