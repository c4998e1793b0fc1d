/*
 * Renders two icons into the page and checks that they get a size from the sprite, even though the
 * first request for it is answered with a 503.
 */
import { render } from 'solid-js/web'
import { expect, test, vi } from 'vitest'
import { Icon, loadIcons } from './Icon'
import './look.css'

test('icons are drawn from one sprite, which is asked for until it comes', async () => {
  vi.spyOn(window, 'fetch').mockResolvedValueOnce(new Response('busy', { status: 503 }))
  loadIcons()
  const line = document.body.appendChild(document.createElement('p'))
  const dispose = render(
    () => (
      <>
        <Icon name="star" />
        <Icon name="lock" class="big" />
      </>
    ),
    line,
  )
  // A `use` has an empty box until the symbol it refers to is in the page.
  const drawn = () => [...line.querySelectorAll('use')].map((use) => use.getBBox().width > 0)
  await expect.poll(drawn).toEqual([true, true])
  dispose()
  line.remove()
})
