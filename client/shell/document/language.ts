import { ownUser } from '../../foundation/data/collections'
import { regionalLanguages } from '../../foundation/language/regionalLanguages'
import { isRtl, showLanguage, shownLanguage, textsOrTimeout } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { isSyncReady } from '../../foundation/users/ownUser'
import { accounts } from '../../platform/accounts'
import { autorun, computed, ReactiveVar } from '../../platform/reactivity'
import { localStore } from '../../platform/storage'

const language = new ReactiveVar(localStore.get('userLanguage'))
/** Set while nobody has chosen the stored language in this browser: it follows the account, or else the server. */
const followsKey = 'pn-language-follows'

/** Whether the texts of the user's language have loaded. If that takes long, the page starts in English. */
export const isLanguageReady = new ReactiveVar(false)

/** Drops the parts of a tag that the catalogues don't distinguish: "zh-hans-cn" becomes "zh-hans". */
const normalise = (tag: string) => /[a-z]{2,3}-[a-z]{2,4}/.exec(tag)?.[0] ?? tag

/** Returns the catalogue's language for a tag, ignoring case: "pt-BR" for "pt-br". */
export const languageOf = (tag: string) =>
  regionalLanguages.find((name) => name.toLowerCase() === tag.toLowerCase()) ?? tag.split('-')[0]!

const use = (tag: string, isChoice: boolean) => {
  language.set(normalise(tag))
  localStore.set('userLanguage', normalise(tag))
  if (isChoice) localStore.remove(followsKey)
  else localStore.set(followsKey, 'true')
}

/** Chooses the language in this browser, for now and for later visits. */
export const setLanguage = (tag: string) => use(tag, true)

/** The server's own language, if it has one. A setting can be of any type. */
export const siteLanguage = () => String(settings.get('Language') || '')

/** The language for users who haven't chosen one. */
export const defaultUserLanguage = () => siteLanguage() || normalise(navigator.language) || 'en'

export const startLanguage = () => {
  // For the administrator's custom scripts and the apps that show this page.
  Object.assign(window, { setLanguage, defaultUserLanguage })
  accounts.onLogout(() => localStore.set(followsKey, 'true'))
  const ofAccount = computed(() => ownUser()?.language)
  autorun(() => {
    if (accounts.userId() && !isSyncReady.get()) return
    const ofServer = settings.cachedCollection.ready.get() && defaultUserLanguage()
    // Perhaps in another tab, since this page was opened.
    const chosen = !localStore.get(followsKey) && localStore.get('userLanguage')
    if (ofAccount()) use(ofAccount()!, false)
    else if (chosen) language.set(chosen)
    else if (ofServer) use(ofServer, false)
  })
  autorun(async () => {
    const tag = language.get()
    if (!tag) return
    await textsOrTimeout(showLanguage(languageOf(tag)))
    isLanguageReady.set(true)
  })
  autorun(() => {
    const shown = shownLanguage()
    const root = document.documentElement
    root.lang = shown
    root.dir = isRtl(shown) ? 'rtl' : 'ltr'
    root.classList.toggle('rtl', isRtl(shown))
  })
}
