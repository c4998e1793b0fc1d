import { t } from '../../foundation/language/texts'
import { isComposing } from '../../platform/composing'
import { flush } from '../../platform/reactivity'
import { debounce } from '../../platform/timing'

/**
 * Whose the keys are. Whoever is in the middle of a text keeps them. What is typed after a click belongs to what the click
 * opens: until a field is there, a hidden one holds the keys, and whatever an input method makes of them. If none comes,
 * they are dropped, with the rest of the sentence.
 */

/** How long nothing may have been typed, in ms, before the next key begins something new. */
const pause = 1000
/** How long somebody waits for what he has asked for, in ms. */
const patience = 10_000

const fields = 'input, textarea, select, iframe, [contenteditable]'

/** Whether the keys that an element gets may be a text. What is typed into a frame never shows outside it. */
export const isField = (target: EventTarget | null) => target instanceof Element && target.matches(fields)

/** AltGr, with which some keyboards write, may count as Ctrl. */
export const isCommand = (event: KeyboardEvent) =>
  (event.ctrlKey || event.metaKey) && !event.getModifierState('AltGraph')

/** Not a space, which may also press a button or scroll. Behind the names are accents and input methods. */
export const writesText = (event: KeyboardEvent) =>
  !isCommand(event) && /^(\S|Backspace|Delete|Dead|Process|Unidentified)$/u.test(event.key)

let typing = false

/** Whether the user is in the middle of a text: what opens now comes unasked, or late. */
export const isTyping = () => {
  const { activeElement } = document
  // The browser is slow to take the focus from what has been hidden, such as another room's box.
  return typing && isField(activeElement) && activeElement!.getClientRects().length > 0
}

/** What has been asked for and may have a field, but isn't there yet. */
const awaited = new Set<symbol>()
/** Whether somebody is still typing what began as a text without a field. */
let isUnderWay = false
/** The fields that were there before. */
let earlier = new WeakSet<Element>()

const holder = document.createElement('textarea')
holder.className = 'pn-key-holder'
/** What is held besides the holder's text: earlier lines, and the Enter behind each. */
let lines: (string | KeyboardEvent)[] = []
let focusedBefore: Element | null = null
/** Whether an input method is composing a word in the holder. */
let isWordOpen = false

/** The element that has the focus, or gets it back from the holder. */
export const focusedElement = () => (document.activeElement === holder ? focusedBefore : document.activeElement)

const isHolding = () => awaited.size > 0 || isUnderWay || isWordOpen

const begin = () => {
  if (!isHolding()) earlier = new WeakSet(document.querySelectorAll(fields))
}

const end = () => {
  awaited.clear()
  isUnderWay = isWordOpen = false
  lines = []
  const before = focusedElement()
  holder.remove()
  holder.value = ''
  if (document.activeElement !== before && before instanceof HTMLElement) before.focus({ preventScroll: true })
}

const endIfOver = () => isHolding() || end()

const pauseSoon = debounce(() => {
  isUnderWay = false
  endIfOver()
}, pause)

/** Drops what is typed until there is a pause. Call before a field goes in which somebody may be typing. */
export const dropTyping = () => {
  begin()
  isUnderWay = true
  pauseSoon()
}

/**
 * Call when the user has asked for something that may have a field, and call the returned function once it has been
 * drawn.
 */
export const awaitField = () => {
  if (isTyping()) return () => {}
  begin()
  const asked = Symbol()
  awaited.add(asked)
  const arrive = () => setTimeout(() => awaited.delete(asked) && endIfOver())
  setTimeout(arrive, patience)
  return arrive
}

/** The same while something loads that will open it: its code, or an answer of the server. */
export const opening = <R>(loading: Promise<R>) => {
  const arrive = awaitField()
  loading.then(arrive, arrive)
  return loading
}

export const isFieldAwaited = () => awaited.size > 0

/** Gives the focus to what has been opened, unless the user is in the middle of another text. */
export const takeFocus = (element: HTMLElement | null | undefined) => {
  if (!element || isTyping()) return
  earlier.delete(element)
  if (document.activeElement !== holder) element.focus({ preventScroll: true })
  // It has no use for what is held, but is the next to have the focus.
  else if (!isField(element)) focusedBefore = element
  // Half a word would be left of what an input method is composing.
  else if (isWordOpen) holder.addEventListener('compositionend', () => takeFocus(element), { once: true })
  else element.focus({ preventScroll: true })
}

/** Types what was held into the field that it was meant for. */
const typeInto = (field: Element) => {
  const held = [...lines, holder.value]
  end()
  for (const part of held) {
    // An Enter may have led elsewhere.
    if (document.activeElement !== field) return
    if (typeof part !== 'string') {
      flush()
      field.dispatchEvent(new KeyboardEvent('keydown', part))
    } else if (part) document.execCommand('insertText', false, part)
  }
}

const hold = (event: KeyboardEvent) => {
  event.stopPropagation()
  dropTyping()
  if (document.activeElement !== holder) {
    focusedBefore = document.activeElement
    holder.ariaLabel = t('Loading...')
    document.body.append(holder)
    // What the key writes goes to the element that has the focus after this event.
    holder.focus({ preventScroll: true })
  }
  if (event.key !== 'Enter' || isComposing(event)) return
  event.preventDefault()
  if (!holder.value) return
  lines.push(holder.value, event)
  holder.value = ''
}

/** Nobody answers a question with letters: they are part of a text, and the space behind them must not press a button. */
const isNoAnswer = (event: KeyboardEvent) =>
  writesText(event) && (event.target as Element).matches('dialog, dialog button:not([aria-haspopup])')

const isHeld = (event: KeyboardEvent) => {
  if (!isHolding()) return isNoAnswer(event)
  const { target, key } = event
  const isNew = isField(target) && target !== holder && !earlier.has(target as Element)
  const pastes = isCommand(event) && key.toLowerCase() === 'v'
  return !isNew && (writesText(event) || pastes || key === ' ' || key === 'Enter')
}

const endsTyping = (event: KeyboardEvent) => isCommand(event) || ['Enter', 'Escape', 'Tab'].includes(event.key)

const press = (event: KeyboardEvent) => {
  if (['Escape', 'Tab'].includes(event.key)) end()
  if (endsTyping(event)) typing = false
  if (isHeld(event)) hold(event)
}

const click = (event: MouseEvent) => {
  const isControl = (event.target as Element).closest('a, button')
  if (event.detail < 2) end()
  // The second click of a double click must not take the focus away from what the first has opened.
  else if (isControl) event.preventDefault()
}

const enter = ({ target }: FocusEvent) => {
  const field = target as Element
  // By then it is ready for a text.
  if (isHolding() && isField(field) && field !== holder && !earlier.has(field)) queueMicrotask(() => typeInto(field))
}

holder.addEventListener('compositionstart', () => (isWordOpen = true))
holder.addEventListener('compositionend', () => {
  if (isWordOpen) dropTyping()
  isWordOpen = false
})
addEventListener('keydown', press, true)
addEventListener('mousedown', click, true)
addEventListener('focusin', enter, true)
// Dictation and pasted words need no key. A checkbox sends no `InputEvent`, but a plain one.
addEventListener('input', (event) => event instanceof InputEvent && (typing = event.target !== holder), true)
// Whoever has clicked into a text is about to go on with it.
for (const act of ['pointerdown', 'click'])
  addEventListener(act, ({ target }) => (typing = (target as Element).matches(':read-write')), true)
// A file opens a question.
for (const act of ['paste', 'drop']) addEventListener(act, () => (typing = false), true)
