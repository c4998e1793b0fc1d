/*
 * Checks which clicks reach a handler when the page changes under the pointer, with the listeners
 * of `refuseStrayClicks` at work on the whole window. Each test draws a small view into the body,
 * clicks it with the browser's mouse or with made-up touch events, and looks at what the handlers
 * have done. The latest click is remembered in the module, so it outlives the test that made it.
 */
import { createSignal, For, Index, type JSX, Show } from 'solid-js'
import { render } from 'solid-js/web'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { refuseStrayClicks } from './doubleClicks'

beforeAll(refuseStrayClicks)

const draw = (view: () => JSX.Element) => onTestFinished(render(view, document.body))

/** The second of two buttons takes the place of the first, or the first gets its name. */
const drawExchange = (isRenamed: boolean) => {
  const hit = vi.fn()
  const [isSent, setSent] = createSignal(false)
  const press = () => (isSent() ? hit() : setSent(true))
  draw(() => (
    <Show
      when={!isRenamed && isSent()}
      fallback={
        <button type="button" onClick={press}>
          {isSent() ? 'Record' : 'Send'}
        </button>
      }
    >
      <button type="button" onClick={hit}>
        Record
      </button>
    </Show>
  ))
  return hit
}

const double = { clickCount: 2 }

test.each([true, false])(
  'the second click of a double one hits nothing new in its place (renamed: %s)',
  async (isRenamed) => {
    const hit = drawExchange(isRenamed)
    await page.getByRole('button').click(double)
    await expect.element(page.getByRole('button')).toHaveTextContent('Record')
    // Renamed, the control is the same but its meaning went from "Send null" to "Record null";
    // exchanged, the first control is no longer at its point.
    expect(hit).not.toHaveBeenCalled()
    // A new mouse click has a detail of 1, which forgets the one before, and Enter's has 0, which
    // passes unchecked.
    await page.getByRole('button').click()
    await userEvent.keyboard('{Enter}')
    expect(hit).toHaveBeenCalledTimes(2)
  },
)

/** As phones send it that don't count taps. On the screen it is apart from the mouse's clicks in other tests. */
const tap = (x: number, y: number) => {
  const target = document.elementFromPoint(x, y)!
  const where = { bubbles: true, cancelable: true, detail: 1, clientX: x, clientY: y, screenX: x + 1000, screenY: y }
  // This comes first because it sets `isTouch`; without it, the next detail of 1 would count as a
  // new click.
  target.dispatchEvent(new PointerEvent('pointerdown', { ...where, pointerType: 'touch' }))
  for (const type of ['mousedown', 'mouseup', 'click']) target.dispatchEvent(new MouseEvent(type, where))
}

test('two quick taps are a double one', async () => {
  const hit = drawExchange(false)
  const { x, y } = page.getByRole('button').element().getBoundingClientRect()
  tap(x + 5, y + 5)
  const record = page.getByRole('button').element()
  record.addEventListener('pointerdown', hit)
  // This is 3.6 px from the first tap, within the 30 that count as near, so the press is withheld
  // too.
  tap(x + 8, y + 7)
  expect(record.textContent).toBe('Record')
  expect(hit).not.toHaveBeenCalled()
})

test('of a series of quick clicks, those that come after a double one count again', async () => {
  const [names, setNames] = createSignal(['Ann', 'Ben', 'Cy', 'Dora', 'Eve', 'Fay', 'Gus'])
  draw(() => (
    <For each={names()}>
      {(name) => (
        <button type="button" onClick={() => setNames(names().filter((other) => other !== name))}>
          {name}
        </button>
      )}
    </For>
  ))
  const place = page.getByRole('button').first().element().getBoundingClientRect()
  await page.elementLocator(document.body).click({ clickCount: 6, delay: 120, position: { x: place.x, y: place.y } })
  // The first click leaves six names, so fewer prove that a later one counted. A refused click
  // isn't remembered, so the 400 ms run from the last that counted.
  expect(names().length).toBeLessThan(6)
})

test('two quick taps on neighbours count both, though the first has a new number by then', () => {
  draw(() => {
    const [counts, setCounts] = createSignal([1, 1])
    return (
      <Index each={counts()}>
        {(count, index) => (
          <button type="button" onClick={() => setCounts(counts().with(index, count() + 1))}>
            {count()}
          </button>
        )}
      </Index>
    )
  })
  const buttons = page.getByRole('button').elements()
  // The first button's meaning goes from "1 null" to "2 null", but it still lies at its point, so
  // the tap beside it counts.
  for (const { x, y } of buttons.map((button) => button.getBoundingClientRect())) tap(x + 5, y + 5)
  expect(buttons.map(({ textContent }) => textContent)).toEqual(['2', '2'])
})

test('a double click goes on working where it hits the same twice', async () => {
  const [count, setCount] = createSignal(0)
  draw(() => (
    <>
      {/* As the lightbox does, this keeps the presses from the page. */}
      <button
        type="button"
        aria-label="More"
        onPointerDown={(event) => event.preventDefault()}
        onClick={() => setCount(count() + 1)}
      >
        {count()}
      </button>
      <label>
        <input type="checkbox" /> Tick
      </label>
      <p>Word</p>
    </>
  ))
  // The label stands in for the changing number, so the meaning stays "More null".
  await page.getByRole('button').click(double)
  expect(count()).toBe(2)
  await page.getByText('Tick').click(double)
  await expect.element(page.getByRole('checkbox')).not.toBeChecked()
  // Were the second mousedown prevented, the browser would select no word.
  await page.getByText('Word').click(double)
  expect(getSelection()!.toString()).toBe('Word')
})
