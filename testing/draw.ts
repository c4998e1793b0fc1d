import type { JSX } from 'solid-js'
import { render } from 'solid-js/web'
import { onTestFinished } from 'vitest'

/** Draws a view at the end of the page until the test ends, and returns the element that holds it. */
export const draw = (view: () => JSX.Element) => {
  const place = document.body.appendChild(document.createElement('div'))
  const dispose = render(view, place)
  onTestFinished(() => {
    dispose()
    place.remove()
  })
  return place
}
