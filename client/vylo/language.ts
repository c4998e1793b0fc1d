import { shownLanguage } from '../foundation/language/texts'
import { localStore } from '../platform/storage'

/** The primary subtag of the language chosen in this browser. The platform's own language is French. Reactive. */
export const primaryLanguage = (fallback = 'fr') => {
  shownLanguage()
  return localStore.get('userLanguage')?.split('-')[0] || fallback
}
