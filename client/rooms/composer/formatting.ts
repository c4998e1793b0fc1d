import type { IconName } from '../../foundation/icons'
import { settings } from '../../foundation/settings'
import { replaceText } from './textField'

interface FormattingButton {
  /** A translation key. */
  label: string
  icon: IconName
  /** The marker that wraps the text. */
  pattern: string
  /** The shortcut key, pressed with Control or Command. */
  command?: string
  condition: () => boolean
}

const parser = () => settings.get('Markdown_Parser')
const isOriginal = () => parser() === 'original'
const isMarked = () => parser() === 'marked'
const isOn = () => parser() !== 'disabled'

const buttons: FormattingButton[] = [
  { label: 'bold', icon: 'bold', pattern: '*{{text}}*', command: 'b', condition: isOriginal },
  { label: 'bold', icon: 'bold', pattern: '**{{text}}**', command: 'b', condition: isMarked },
  { label: 'italic', icon: 'italic', pattern: '_{{text}}_', command: 'i', condition: isOn },
  { label: 'strike', icon: 'strike', pattern: '~{{text}}~', condition: isOriginal },
  { label: 'strike', icon: 'strike', pattern: '~~{{text}}~~', condition: isMarked },
  { label: 'inline_code', icon: 'code', pattern: '`{{text}}`', condition: isOn },
  { label: 'multi_line', icon: 'multiline', pattern: '```\n{{text}}\n``` ', condition: isOn },
]

/** The buttons that the server's markdown supports. Reactive. */
export const formattingButtons = () => buttons.filter(({ condition }) => condition())

/** Wraps the selection in a pattern, or unwraps it if it is already wrapped. The text stays selected. */
export const applyFormatting = (pattern: string, input: HTMLTextAreaElement) => {
  const { selectionStart: start, selectionEnd: end, value } = input
  const [prefix, suffix] = pattern.split('{{text}}')
  const text = value.slice(start, end)
  const from = start - prefix.length
  const isFormatted = from >= 0 && value.startsWith(prefix, from) && value.startsWith(suffix, end)
  if (isFormatted) replaceText(input, from, end + suffix.length, text)
  else replaceText(input, start, end, prefix + text + suffix)
  const first = isFormatted ? from : start + prefix.length
  input.setSelectionRange(first, first + text.length)
}

const isMac = navigator.platform.includes('Mac')

/** Handles the Control or Command formatting shortcuts. Returns whether it handled the key. */
export const formatByKey = (event: KeyboardEvent, input: HTMLTextAreaElement) => {
  if (!(isMac ? event.metaKey : event.ctrlKey) || event.altKey || event.shiftKey) return false
  // Unlike `key`, `keyCode` is the same in every keyboard alphabet.
  const letter = String.fromCharCode(event.keyCode).toLowerCase()
  const button = formattingButtons().find(({ command }) => command === letter)
  if (button) applyFormatting(button.pattern, input)
  return button !== undefined
}
