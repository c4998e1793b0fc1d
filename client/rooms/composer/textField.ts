/** Puts a text in place of a part of what is in a field, as if it had been typed: the browser's undo takes it back. */
export const replaceText = (field: HTMLTextAreaElement, start: number, end: number, text: string) => {
  field.focus()
  field.setSelectionRange(start, end)
  if (start === end && !text) return
  // Chromium takes its time for each line: with thousands of them the page would stand still for minutes.
  const isShort = text.split('\n').length < 300
  if (isShort && document.execCommand(text ? 'insertText' : 'delete', false, text)) return
  field.setRangeText(text, start, end, 'end')
  field.dispatchEvent(new InputEvent('input', { bubbles: true }))
}

/** Writes a text where the caret stands, or in place of what is selected. */
export const insertText = (field: HTMLTextAreaElement, text: string) =>
  replaceText(field, field.selectionStart, field.selectionEnd, text)

/** At the press of a button beside a field: the field goes on having the focus, and a phone its keyboard. */
export const keepFocus = (event: MouseEvent) => event.preventDefault()
