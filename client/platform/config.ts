import { localStore } from './storage'

const query = new URLSearchParams(location.search)

/** Returns a per-browser option, from the URL that the page was opened with or from local storage. */
export const getConfig = (name: string): string | null => query.get(name) || localStore.get(`pn-config-${name}`) || null

/** Returns an integer option, or `fallback` if it is missing, invalid or 0. */
export const getNumberConfig = (name: string, fallback: number) =>
  Math.max(0, Number.parseInt(getConfig(name) ?? '', 10)) || fallback
