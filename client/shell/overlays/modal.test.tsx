/*
 * Drives the dialogs through the shared `modal` object in a real browser, and checks how they
 * stack, who holds the focus, and which keys and clicks answer them. Real presses are used where
 * the focus matters, and hand-made events where a property of the event or the viewport has to be
 * set. Open dialogs are shared state, so they are closed after each test.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { setSettings } from '../../../testing/given'
import { drawIn } from '../../platform/templates'
import { TextField } from '../forms/TextField'
import '../look/look.css'
import { type Modal, modal, type Question } from './modal'
import { startOverlays } from './overlays'
import './PopoverMenu'
import { popover } from './popover'

const press = (keys: string) => userEvent.keyboard(keys)
/**
 * Finding by role leaves out hidden elements, so a dialog that waits below another doesn't count.
 */
const seen = () => page.getByRole('dialog').elements().length

afterEach(() => modal.closeAll())

test('the dialog below comes back with its text and its keys, but not a passing notice', async () => {
  const confirmed = vi.fn()
  const cancelled = vi.fn()
  modal.open({ title: 'Name it', type: 'input' }, confirmed)
  await userEvent.type(page.getByRole('textbox'), 'below')
  // As a shortcut does.
  await press('{Control}')
  // Both dialogs share the `confirmed` spy, so its recorded arguments show which of them was
  // answered.
  modal.push({ title: 'Over it', type: 'input' }, confirmed, cancelled)
  await userEvent.type(page.getByRole('textbox'), 'above')
  expect(seen()).toBe(1)
  await press('{Escape}')
  // Escape dismisses the dialog without running its cancel callback.
  expect(cancelled).not.toHaveBeenCalled()
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  // Nothing is typed again before this Enter, so the "below" it reports is the text from before
  // the other dialog.
  await press('{Enter}')
  expect(confirmed.mock.calls).toEqual([['below']])
  expect(seen()).toBe(0)

  // This notice has a timer and no button. Unlike the input dialog above, it doesn't return when
  // what covered it closes.
  modal.open({ title: 'Saved', showConfirmButton: false, timer: 1000 })
  modal.push({ title: 'Over a notice' })
  await press('{Escape}')
  expect(seen()).toBe(0)
})

test('whoever is writing keeps the focus and the keys when a dialog comes unasked or late', async () => {
  const answered = vi.fn()
  const named = vi.fn()
  modal.open({ title: 'Name it', type: 'input' }, named)
  await userEvent.type(page.getByRole('textbox'), 'half')
  modal.push({ title: 'Ben asks', interrupts: true }, answered)
  await expect.element(page.getByRole('heading', { name: 'Ben asks' })).toBeVisible()
  // The first Enter confirms the name in the lower dialog. The space and the second Enter would
  // press a focused button, yet the question must stay open.
  await press(' a name{Enter} {Enter}')
  expect(named.mock.calls).toEqual([['half a name']])
  expect(seen()).toBe(1)
  modal.closeAll()

  const field = document.body.appendChild(document.createElement('textarea'))
  onTestFinished(() => field.remove())
  field.focus()
  await press('half')
  const panel = document.body.appendChild(document.createElement('aside'))
  onTestFinished(() => panel.remove())
  // `drawIn` returns the function that disposes of what it drew, which is passed on to run after
  // the test. The field asks for the focus itself, and must not get it either.
  onTestFinished(drawIn(panel, () => <TextField label="In a late panel" autofocus />))
  modal.open({ title: 'A late answer' }, answered)
  await expect.element(page.getByRole('heading', { name: 'A late answer' })).toBeVisible()
  await press(' a line{Enter}')
  // The Enter ends up in the textarea as a line break instead of answering the dialog.
  expect(field.value).toBe('half a line\n')
  expect(answered).not.toHaveBeenCalled()
  // Tab is how the user goes over to the dialog on purpose, and it lands on the first stop.
  await press('{Tab}')
  await expect.element(page.getByRole('button', { name: 'Close' })).toHaveFocus()
})

// Each mark must suffice alone, as browsers don't all set `isComposing` on the key that ends a
// composition.
test.each([{ isComposing: true }, { keyCode: 229 }])(
  'an Enter or Escape that ends a composition (%o) confirms and closes nothing',
  (key) => {
    const confirmed = vi.fn()
    modal.open({ type: 'input', title: 'Name' }, confirmed)
    const field = page.getByRole('textbox').element()
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, ...key }))
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, ...key }))
    expect(confirmed).not.toHaveBeenCalled()
    // The same event without a mark does confirm, which proves that hand-made events reach the
    // dialog at all.
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    expect(confirmed).toHaveBeenCalledOnce()
  },
)

test('Enter activates the focused button', async () => {
  const answers: string[] = []
  const confirm = () => answers.push('confirmed')
  const cancel = () => answers.push('cancelled')
  const question = { title: 'Are you sure?', showCancelButton: true }
  modal.open(question, confirm, cancel)
  await expect.element(page.getByRole('button', { name: 'Send' })).toHaveFocus()
  // Moves one stop back, from Send to Cancel. The Enter must then press Cancel, not confirm the
  // dialog as it would from a text field.
  await press('{Shift>}{Tab}{/Shift}')
  await press('{Enter}')
  expect(answers).toEqual(['cancelled'])
  modal.open(question, confirm, cancel)
  // The focus is taken only once the dialog is drawn, so an Enter sent before that could miss the
  // button.
  await expect.element(page.getByRole('button', { name: 'Send' })).toHaveFocus()
  await press('{Enter}')
  expect(answers).toEqual(['cancelled', 'confirmed'])
})

test('Tab stays in the dialog, and the focus returns to where it was', async () => {
  const button = document.body.appendChild(document.createElement('button'))
  button.focus()
  modal.open({ title: 'Stay', showCancelButton: true })
  const visited = []
  for (let i = 0; i < 4; i++) {
    await press('{Tab}')
    visited.push(document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent)
  }
  // The start is Send, the last stop, so the first Tab wraps to Close. The fourth press wraps
  // again.
  expect(visited).toEqual(['Close', 'Cancel', 'Send', 'Close'])
  await press('{Escape}')
  expect(document.activeElement).toBe(button)
  button.remove()
})

test('while a confirmation is running it cannot be repeated, and a failure keeps the text', async () => {
  let fail!: (reason: Error) => void
  // A plain function, because the dialog is passed as `this`. Its promise settles only when the
  // test calls `fail`, which keeps the confirmation running until then.
  const save = vi.fn(function (this: Modal) {
    return new Promise((_, reject) => (fail = reject)).catch(() => this.showInputError('No <b>way</b>'))
  })
  const cancelled = vi.fn()
  modal.open({ title: 'Password', type: 'input', closeOnConfirm: false, showCancelButton: true }, save, cancelled)
  await userEvent.type(page.getByRole('textbox'), 'secret')
  // The second Enter arrives while the first confirmation is still running.
  await press('{Enter}{Enter}')
  // `force` clicks without waiting until the button can be used, which it may not be during the
  // run.
  await page.getByRole('button', { name: 'Cancel' }).click({ force: true })
  await page.getByRole('button', { name: 'Send' }).click({ force: true })
  expect(save).toHaveBeenCalledOnce()
  expect(cancelled).not.toHaveBeenCalled()
  fail(new Error())
  // The tags are gone from the text, so the message is drawn as markup.
  await expect.element(page.getByRole('alert')).toHaveTextContent('No way')
  await expect.element(page.getByRole('textbox')).toHaveValue('secret')
  await press('{Enter}')
  expect(save).toHaveBeenCalledTimes(2)
  // Settles the second run too, which would otherwise stay pending after the test.
  fail(new Error())
})

test('only a full click outside the dialog closes it', async () => {
  modal.open({ title: 'Here' })
  const wrapper = document.querySelector<HTMLElement>('.pn-modal-wrapper')!
  // After a press on the heading and a release on the wrapper, the browser sends the click to
  // their common ancestor. Looking only at the target of the click would therefore close the
  // dialog.
  await userEvent.dragAndDrop(page.getByRole('heading'), page.elementLocator(wrapper), {
    targetPosition: { x: 5, y: 5 },
  })
  await page.getByRole('heading').click()
  expect(seen()).toBe(1)
  await page.elementLocator(wrapper).click({ position: { x: 5, y: 5 } })
  expect(seen()).toBe(0)
  modal.open({ title: 'Here', allowOutsideClick: false })
  await page.elementLocator(document.querySelector('.pn-modal-wrapper')!).click({ position: { x: 5, y: 5 } })
  expect(seen()).toBe(1)
})

test('a dialog that a menu has opened gives the focus back to the button of the menu', async () => {
  const button = document.body.appendChild(document.createElement('button'))
  button.focus()
  const items = [{ name: 'Delete', action: () => modal.open({ title: 'Sure?' }) }]
  popover.open({ currentTarget: button, columns: [{ groups: [{ items }] }] })
  await expect.element(page.getByRole('menuitem')).toHaveFocus()
  // The menu item that has the focus now disappears with the menu, so the dialog can't return the
  // focus to it and has to use the button.
  await press('{Enter}')
  await expect.element(page.getByRole('button', { name: 'Send' })).toHaveFocus()
  await press('{Escape}')
  expect(document.activeElement).toBe(button)
  button.remove()
})

test('a long text scrolls between the title and the buttons', async () => {
  modal.open({ title: 'Read this', text: 'Line\n'.repeat(200) })
  await expect.element(page.getByRole('button', { name: 'Send' })).toHaveFocus()
  // A ratio of 1 demands that the whole element is visible. With 200 lines between them, both ends
  // fit only if the text scrolls by itself.
  for (const end of [page.getByRole('heading'), page.getByRole('button', { name: 'Send' })]) {
    await expect.element(end).toBeInViewport({ ratio: 1 })
  }
})

test('a dialog stays above the keyboard of a phone, and shows what is typed there if it lies on its side', async () => {
  startOverlays()
  // Imitates an on-screen keyboard: an own property hides the real height of the viewport, and the
  // event announces the change. It must be configurable to be set twice and deleted.
  const showOnly = (height: number) => {
    Object.defineProperty(visualViewport, 'height', { value: height, configurable: true })
    visualViewport!.dispatchEvent(new Event('resize'))
  }
  onTestFinished(() => {
    // Deleting the own property uncovers the browser's real value again, and the event makes
    // listeners read it.
    Reflect.deleteProperty(visualViewport!, 'height')
    visualViewport!.dispatchEvent(new Event('resize'))
  })
  modal.open({ title: 'Name it', type: 'input' })
  showOnly(innerHeight / 2)
  await expect
    .poll(() => page.getByRole('dialog').element().getBoundingClientRect().bottom)
    .toBeLessThan(innerHeight / 2)
  // So little height may not hold the whole dialog, so what counts is that the field is in view
  // once something is typed.
  showOnly(150)
  await press('a')
  await expect.element(page.getByRole('textbox')).toBeInViewport({ ratio: 1 })
})

test('a stored answer that names no question confirms none', () => {
  // Neither this entry nor the dialog below names a question. If two missing names counted as
  // equal, the deletion would be confirmed without asking.
  setSettings({ Accounts_Default_User_Preferences_dontAskAgainList: [{ label: 'Old' } as Question] })
  const confirmed = vi.fn()
  modal.open({ title: 'Delete?' }, confirmed)
  // One dialog is seen and nothing is confirmed, so the user is really asked.
  expect([seen(), confirmed.mock.calls.length]).toEqual([1, 0])
})
