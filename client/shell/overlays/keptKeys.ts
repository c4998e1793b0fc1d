import { createContext } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { isComposing } from '../../platform/composing'
import { flush } from '../../platform/reactivity'
import { debounce } from '../../platform/timing'
import { fields, isCommand, isField, isWriting, writesText } from './writing'

/**
 * Whose the keys are. Whoever is in the middle of a text keeps them, and what is typed after a click belongs to what the
 * click opens:
 *
 * 1. Something is asked for (`awaitField`). Until it has been drawn, a hidden box keeps what is typed, and whatever an
 *    input method makes of it.
 * 2. The first new field to get the focus gets all of it, and each further key.
 * 3. If there is none, the sentence belongs to nobody. It is kept until there is a pause, and then dropped, since its end
 *    must not be written elsewhere.
 *
 * A click on something else, Escape and Tab end it at any time.
 */

/** How long nothing may have been typed, in ms, before the next key begins something new. */
export const pause = 1000
/** How long somebody waits for what he has asked for, in ms. */
const patience = 10_000

/** Why keys are kept: what has been asked for, a sentence without a field, and a word that is still being composed. */
const reasons = new Set<symbol>()
const sentence = Symbol('sentence')
const word = Symbol('word')

/** The fields that were there before. */
let earlier = new WeakSet<Element>()

const box = document.createElement('textarea')
box.className = 'pn-key-holder'
/** What is kept besides the box's text: earlier lines, and the Enter behind each. */
let lines: (string | KeyboardEvent)[] = []
let focusedBefore: Element | null = null

/** The element that has the focus, or gets it back from the box. */
export const focusedElement = () => (document.activeElement === box ? focusedBefore : document.activeElement)

export const areKeysKept = () => reasons.size > 0

const keepFor = (reason: symbol) => {
  if (!areKeysKept()) earlier = new WeakSet(document.querySelectorAll(fields))
  reasons.add(reason)
}

const end = () => {
  reasons.clear()
  lines = []
  const before = focusedElement()
  box.remove()
  box.value = ''
  if (document.activeElement !== before && before instanceof HTMLElement) before.focus({ preventScroll: true })
}

const settle = (reason: symbol) => reasons.delete(reason) && !areKeysKept() && end()

const settleSentence = debounce(() => settle(sentence), pause)

/**
 * Keeps what is typed until there is a pause, from whatever has the focus. Call when a sentence has no field: before the
 * one goes in which it was begun, or with its first key where it began without any.
 */
export const keepSentence = (first?: KeyboardEvent) => {
  keepFor(sentence)
  settleSentence()
  if (first) keep(first)
}

/**
 * Call when the user has asked for something that may have a field, and call the returned function once it has been
 * drawn.
 */
export const awaitField = () => {
  if (isWriting()) return () => {}
  const asked = Symbol()
  keepFor(asked)
  const arrive = () => setTimeout(settle, 0, asked)
  setTimeout(arrive, patience)
  return arrive
}

/** The same while something loads that will open it: its code, or an answer of the server. */
export const opening = <R>(loading: Promise<R>) => {
  const arrive = awaitField()
  loading.then(arrive, arrive)
  return loading
}

/** Gives the focus to what has been opened, unless the user is in the middle of another text. */
export const takeFocus = (element: HTMLElement | null | undefined) => {
  if (!element || isWriting()) return
  earlier.delete(element)
  if (document.activeElement !== box) element.focus({ preventScroll: true })
  // It has no use for a text, but is the next to have the focus.
  else if (!isField(element)) focusedBefore = element
  // Half a word would be left of what an input method is composing.
  else if (reasons.has(word)) box.addEventListener('compositionend', () => takeFocus(element), { once: true })
  else element.focus({ preventScroll: true })
}

/** Provided by a panel: gives its first field the focus. Each form calls it, since it may come later than the panel. */
export const EnterPanel = createContext<() => void>()

/** Types what was kept into the field that it was meant for. */
const typeInto = (field: Element) => {
  const kept = [...lines, box.value]
  end()
  for (const part of kept) {
    // An Enter may have led elsewhere.
    if (document.activeElement !== field) return
    if (typeof part !== 'string') {
      flush()
      field.dispatchEvent(new KeyboardEvent('keydown', part))
    } else if (part) document.execCommand('insertText', false, part)
  }
}

const isNew = (field: Element) => isField(field) && !earlier.has(field)

const keep = (event: KeyboardEvent) => {
  event.stopPropagation()
  if (document.activeElement !== box) {
    focusedBefore = document.activeElement
    box.ariaLabel = t('Loading...')
    document.body.append(box)
    // What the key writes goes to the element that has the focus after this event.
    box.focus({ preventScroll: true })
  }
  if (event.key !== 'Enter' || isComposing(event)) return
  event.preventDefault()
  if (!box.value) return
  lines.push(box.value, event)
  box.value = ''
}

const press = (event: KeyboardEvent) => {
  const { target, key } = event
  if (key === 'Escape' || key === 'Tab') end()
  if (!areKeysKept() || isNew(target as Element)) return
  // Not with each Enter: whoever tries that again and again waits for a button.
  if (writesText(event) || (isCommand(event) && key.toLowerCase() === 'v')) keepSentence()
  else if (key !== ' ' && key !== 'Enter') return
  keep(event)
}

/** The control that was clicked last. */
let clicked: Element | null = null

const click = (event: MouseEvent) => {
  const control = (event.target as Element).closest('a, button')
  const isAgain = event.detail > 1 || (control && control === clicked && areKeysKept())
  clicked = control
  if (!isAgain) end()
  // A second click must not take the focus away from what the first opens, nor what is typed for that.
  else if (control) event.preventDefault()
}

const enter = ({ target }: FocusEvent) => {
  const field = target as Element
  // By then it is ready for a text.
  if (areKeysKept() && isNew(field)) queueMicrotask(() => typeInto(field))
}

box.addEventListener('compositionstart', () => reasons.add(word))
box.addEventListener('compositionend', () => {
  if (reasons.has(word)) keepSentence()
  settle(word)
})
addEventListener('keydown', press, true)
addEventListener('mousedown', click, true)
addEventListener('focusin', enter, true)
