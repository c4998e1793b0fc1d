/** What may take a text. The box that keeps one for a field to come (`keptKeys.ts`) is none. */
export const fields = ':is(input, textarea, select, iframe, [contenteditable]):not(.pn-key-holder)'

/** Whether the keys that an element gets may be a text. What is typed into a frame never shows outside it. */
export const isField = (target: EventTarget | null) => target instanceof Element && target.matches(fields)

/** AltGr, with which some keyboards write, may count as Ctrl. */
export const isCommand = (event: KeyboardEvent) =>
  (event.ctrlKey || event.metaKey) && !event.getModifierState('AltGraph')

/** Not a space, which may also press a button or scroll. Behind the names are accents and input methods. */
export const writesText = (event: KeyboardEvent) =>
  !isCommand(event) && /^(\S|Backspace|Delete|Dead|Process|Unidentified)$/u.test(event.key)

let isUnderWay = false

/** Whether the user is in the middle of a text: what opens now comes unasked, or late. */
export const isWriting = () => {
  const { activeElement } = document
  // The browser is slow to take the focus from what has been hidden, such as another room's box.
  return isUnderWay && isField(activeElement) && activeElement!.checkVisibility?.() !== false
}

/**
 * Call when the next words are sure to be for the field that has the focus: whoever has sent a message, and has asked for
 * nothing by that, goes on with the next.
 */
export const goOnWriting = () => (isUnderWay = true)

// An Escape may ask whether a text may go. The next Enter answers that, and must not send the text.
const endsText = (event: KeyboardEvent) => isCommand(event) || ['Enter', 'Escape', 'Tab'].includes(event.key)

// Whoever goes to a field by Tab is about to write there.
addEventListener('keydown', (event) => endsText(event) && (isUnderWay = event.key === 'Tab'), true)
// Dictation and pasted words need no key. A checkbox sends no `InputEvent`, but a plain one.
addEventListener('input', (event) => event instanceof InputEvent && (isUnderWay = isField(event.target)), true)
// Whoever has clicked into a text is about to go on with it.
for (const act of ['pointerdown', 'click'])
  addEventListener(act, ({ target }) => (isUnderWay = (target as Element).matches(':read-write')), true)
// A file opens a question.
for (const act of ['paste', 'drop']) addEventListener(act, () => (isUnderWay = false), true)
