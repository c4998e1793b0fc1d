/** Replaces a range of a field as if the user had typed it, so that the browser's undo works. */
export const replaceText = (field: HTMLTextAreaElement, start: number, end: number, text: string) => {
  field.focus()
  field.setSelectionRange(start, end)
  if (start === end && !text) return
  // Chromium inserts line by line: thousands of lines would freeze the page for minutes.
  const isShort = text.split('\n').length < 300
  if (isShort && document.execCommand(text ? 'insertText' : 'delete', false, text)) return
  field.setRangeText(text, start, end, 'end')
  field.dispatchEvent(new InputEvent('input', { bubbles: true }))
}

/** Inserts text at the caret, replacing any selection. */
export const insertText = (field: HTMLTextAreaElement, text: string) =>
  replaceText(field, field.selectionStart, field.selectionEnd, text)

/** A mousedown handler for buttons beside a field. Keeps the field focused, and so a phone's keyboard open. */
export const keepFocus = (event: MouseEvent) => event.preventDefault()
