/*
 * Mounts content in a fresh element for a test, and looks elements up across the page.
 */
import type { JSX } from 'solid-js'
import { render } from 'solid-js/web'
import { onTestFinished } from 'vitest'

/** Draws into the page until the test ends. */
export const draw = (content: () => JSX.Element) => {
  const host = document.body.appendChild(document.createElement('div'))
  const dispose = render(content, host)
  const remove = () => {
    dispose()
    host.remove()
  }
  // Registered at once, so the content is also removed when the test fails.
  onTestFinished(remove)
  return remove
}

export const all = <E extends HTMLElement = HTMLElement>(selector: string) => [
  ...document.querySelectorAll<E>(selector),
]
/**
 * Undefined when nothing matches, although the type doesn't say so.
 */
export const one = <E extends HTMLElement = HTMLElement>(selector: string) => all<E>(selector)[0]
export const texts = (selector: string) => all(selector).map((element) => element.textContent)
