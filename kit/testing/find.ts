/**
 * Looks elements up across the whole document, as an array, first match or texts.
 */
export const all = <E extends HTMLElement = HTMLElement>(selector: string) => [
  ...document.querySelectorAll<E>(selector),
]
export const one = <E extends HTMLElement = HTMLElement>(selector: string) => all<E>(selector)[0]
export const texts = (selector: string) => all(selector).map((element) => element.textContent)
