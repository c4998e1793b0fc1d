import { escapeHTML, unescapeHTML } from '../../platform/markup'
import { coloured, languages } from './codeColours'
import { hide, type Rendering, type Step } from './rendering'

const fence = '```'

/** A browser that translates the page leaves it as it is. */
const element = (kind: string, html: string) => `<code class="code-colors ${kind}" translate="no">${html}</code>`

export const inlineCode = (html: string) => element('inline', html)

/** The language is user input: the prefix keeps it from colliding with our CSS classes. */
export const codeBlock = (html: string, language?: string) =>
  `<pre>${element(`hljs${language ? ` language-${language.replace(/[^\w-]/g, '_')}` : ''}`, html)}</pre>`

const block = (typed: string) => {
  const inside = typed.slice(fence.length, -fence.length)
  const [, first, rest] = /^[\r\n]*([^\r\n]*)(.*)$/s.exec(inside)!
  const language = inside.includes('\n') && languages.has(first.trim()) ? first.trim() : undefined
  const code = unescapeHTML(language ? rest.replace(/^[\r\n]+/, '') : first + rest).replace(/\r?\n$/, '')
  const { html, language: shown } = coloured(code, language) ?? { html: escapeHTML(code), language }
  const before = `<span class="copyonly">${fence}<br></span>`
  const after = `<span class="copyonly"><br>${fence}</span>`
  return codeBlock(before + html + after, shown)
}

/** A block begins at the last fence of a line that another one can close; it may follow other text. */
const takeBlocks = (message: Rendering) => {
  // An unclosed block runs to the end of the text.
  const html = message.html.split(fence).length % 2 === 0 ? `${message.html}\n${fence}` : message.html
  const lastStart = html.lastIndexOf(fence) - fence.length
  let result = ''
  let done = 0
  for (let next = html.indexOf(fence); next >= 0 && next <= lastStart; ) {
    const lineEnd = html.indexOf('\n', next)
    const start = html.lastIndexOf(fence, lineEnd < 0 ? lastStart : Math.min(lineEnd - fence.length, lastStart))
    const end = html.indexOf(fence, start + fence.length) + fence.length
    const typed = html.slice(start, end)
    result += html.slice(done, start) + hide(message, block(typed), typed, { isBlock: true })
    done = end
    const nextLine = html.indexOf('\n', end)
    next = nextLine < 0 ? -1 : html.indexOf(fence, nextLine)
  }
  message.html = result + html.slice(done)
}

/** Hides code in backquotes from the later steps, so that it shows as typed. */
export const takeCode: Step = (message) => {
  if (!message.html.includes('`')) return
  if (message.html.includes(fence)) takeBlocks(message)
  message.html = message.html.replace(/`([^`\r\n]+)`([_*~]?)/g, (typed, code, next) => {
    const mark = '<span class="copyonly">`</span>'
    return hide(message, `${mark}<span>${inlineCode(code)}</span>${mark}${next}`, typed)
  })
}
