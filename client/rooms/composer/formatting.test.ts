/*
 * Wraps a selection in a real textarea, undoes and redoes that, then applies the same pattern
 * again, which must bring back the text and selection it began with.
 */
import { afterEach, expect, test } from 'vitest'
import { applyFormatting } from './formatting'

const input = document.body.appendChild(document.createElement('textarea'))
afterEach(() => {
  input.value = ''
})

/** Returns the text with the selection in brackets. */
const show = () => {
  const { value, selectionStart, selectionEnd } = input
  return `${value.slice(0, selectionStart)}[${value.slice(selectionStart, selectionEnd)}]${value.slice(selectionEnd)}`
}

test.each([
  ['a [word] here', '*{{text}}*', 'a *[word]* here'],
  ['[]', '**{{text}}**', '**[]**'],
  ['[all]', '```\n{{text}}\n``` ', '```\n[all]\n``` '],
])('%s is formatted as %s, back again, and undone', (text, pattern, formatted) => {
  const start = text.indexOf('[')
  const plain = text.replace(/[[\]]/g, '')
  input.focus()
  document.execCommand('insertText', false, plain)
  // Removing the opening bracket shifts the end by one: in `a [word] here`, the brackets at 2 and
  // 7 select 2 to 6.
  input.setSelectionRange(start, text.indexOf(']') - 1)

  applyFormatting(pattern, input)
  expect(show()).toBe(formatted)
  document.execCommand('undo')
  expect(input.value).toBe(plain)
  document.execCommand('redo')
  // Unwrapping needs the markers directly outside the selection.
  input.setSelectionRange(formatted.indexOf('['), formatted.indexOf(']') - 1)
  applyFormatting(pattern, input)
  expect(show()).toBe(text)
})
