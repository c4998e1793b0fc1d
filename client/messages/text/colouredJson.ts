import { escapeHTML } from '../../platform/markup'
import { coloured } from './codeColours'
import './text.css'

/** The markup of a value as indented JSON; a text stays as it is. Reactive: the colours follow a moment later. */
export const colouredJson = (value: unknown) => {
  if (value === undefined || value === null || value === '') return ''
  const text = typeof value === 'object' ? JSON.stringify(value, null, 2) : String(value)
  return coloured(text, 'json')?.html ?? escapeHTML(text)
}
