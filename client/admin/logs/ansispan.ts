import { escapeHTML } from '../../platform/markup'

const colours = ['gray', 'red', 'lime', 'yellow', '#6B98FF', '#FF00FF', 'cyan', 'white']

const tags = new Map([
  ['1', '<strong>'],
  ['22', '</strong>'],
  ['3', '<em>'],
  ['23', '</em>'],
  ['', '</span>'],
  ['0', '</span>'],
  ['39', '</span>'],
  ...colours.flatMap((colour, index) =>
    [`3${index}`, `0;3${index}`].map((code) => [code, `<span style="color: ${colour}">`] as const),
  ),
])

// biome-ignore lint/suspicious/noControlCharactersInRegex: a terminal's codes begin with the escape character
const code = /\x1b\[([\d;]*)m/g

/** Matches no character of a neighbouring tag or entity. */
const timeStamp = /[^;>]?\d{8}-\d\d:\d\d:\d\d\.\d{3}\(?[^&<]{0,2}\)?/

/** A line of the log as markup, with its terminal styles and colours. */
export const ansispan = (line: string) =>
  escapeHTML(line)
    .replace(/\n|\\n/g, '<br>')
    .replace(/\s/g, '&nbsp;')
    .replace(code, (whole, numbers) => tags.get(numbers) ?? whole)
    .replace(timeStamp, '<span class="terminal-time">$&</span>')
