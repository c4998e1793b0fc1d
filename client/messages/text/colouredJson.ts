import { escapeHTML } from '../../platform/markup'
import { coloured } from './codeColours'
import './text.css'

/** Renders a value as indented JSON; a string stays as it is. Reactive: highlighting arrives later. */
export const colouredJson = (value: unknown) => {
  if (value === undefined || value === null || value === '') return ''
  const text = typeof value === 'object' ? JSON.stringify(value, null, 2) : String(value)
  return coloured(text, 'json')?.html ?? escapeHTML(text)
}
