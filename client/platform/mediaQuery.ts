import { ReactiveVar } from './reactivity'

/** Returns a reactive test of a media query, which is followed for as long as the page lives. */
export const mediaQuery = (query: string) => {
  const list = matchMedia(query)
  const matches = new ReactiveVar(list.matches)
  list.addEventListener('change', () => matches.set(list.matches))
  return () => matches.get()
}
