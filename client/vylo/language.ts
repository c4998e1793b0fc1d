import { localStore } from '../platform/storage'

/** The primary subtag of the language chosen in this browser. The platform's own language is French. */
export const primaryLanguage = (fallback = 'fr') => localStore.get('userLanguage')?.split('-')[0] || fallback
