import { settings } from '../../../foundation/settings'
import { isDrawing } from '../../../platform/drawings'
import { unescapeHTML } from '../../../platform/markup'
import { anchor, linkSchemes } from '../anchor'
import { hide, type Rendering, type Step, typed } from '../rendering'

/** Characters that are invisible but included when the text is copied. */
const copied = (characters: string) => `<span class="copyonly">${characters}</span>`

type Find = (before: string, after: string) => { start: number; end: number; markup: string } | undefined

/**
 * Replaces the span around each `middle`: from `start` in the text before it to `end` in the text after it. Scanning
 * for an end from every possible start would take minutes on a long text.
 */
const around = (html: string, middle: string, find: Find) => {
  const [first, ...rest] = html.split(middle)
  let result = ''
  let before = first
  for (const after of rest) {
    const found = find(before, after)
    result += found ? before.slice(0, found.start) + found.markup : before + middle
    before = found ? after.slice(found.end) : after
  }
  return result + before
}

const isAddress = (text: string) => {
  try {
    return Boolean(new URL(text))
  } catch {
    return false
  }
}

const image = (address: string, title: string) => {
  if (isDrawing(address)) return anchor(address, title.trim() || address)
  // These would end the string, or escape what follows.
  const quoted = address.replace(/&quot;|[\\\n\r\f]/g, (character) => encodeURIComponent(unescapeHTML(character)))
  const style = `background-image: url(&quot;${quoted}&quot;);`
  return anchor(address, `<div class="inline-image" style="${style}"></div>`, ` title="${title}"`)
}

/** `[text](address)`, the same as a picture, and `<address|text>`. */
const linksTo = (schemes: string): Step => {
  const isAllowed = new RegExp(`^(?:${schemes})://[^]`)
  const angled = new RegExp(`(?:&lt;|<)((?:${schemes})://[^]+)$`)

  const bracketed =
    (message: Rendering, opening: string, draw: (text: string, address: string) => string): Find =>
    (before, after) => {
      const start = before.indexOf(opening, before.lastIndexOf(']') + 1)
      const text = before.slice(start + opening.length)
      const address = after.slice(0, Math.max(0, after.indexOf(')')))
      if (start < 0 || !text || !isAllowed.test(address) || !isAddress(address)) return undefined
      const markup = hide(message, draw(text, address), `${opening}${text}](${address})`)
      return { start, end: address.length + 1, markup }
    }

  return (message) => {
    if (!message.html.includes('://')) return
    if (message.html.includes('](')) {
      const pictures = bracketed(message, '![', (text, address) => image(typed(message, address), typed(message, text)))
      const links = bracketed(message, '[', (text, address) => anchor(address, emphasise(text)))
      message.html = around(around(message.html, '](', pictures), '](', links)
    }
    if (message.html.includes('|')) {
      message.html = around(message.html, '|', (before, after) => {
        const [opening, address] = angled.exec(before) ?? []
        const [closing, text] = /^(.+?)(?:&gt;|>)/.exec(after) ?? []
        if (!opening || !closing || !isAddress(address!)) return undefined
        const markup = hide(message, anchor(address!, emphasise(text!)), `${opening}|${closing}`)
        return { start: before.length - opening.length, end: closing.length, markup }
      })
    }
  }
}

/** A match may include the characters around its markers. Of two matches that overlap, only the first counts. */
const emphasise = (html: string) => {
  let result = html
  if (html.includes('*')) {
    result = result.replace(/\*{1,2}([^*\r\n]+)\*{1,2}/g, `${copied('*')}<strong>$1</strong>${copied('*')}`)
  }
  if (html.includes('_')) {
    const italic = `$1${copied('_')}<em>$2</em>${copied('_')}$3`
    result = result.replace(/(^|&gt;|[ >*~`])_{1,2}([^_\r\n]+)_{1,2}([<*~`]?)/gm, italic)
  }
  if (html.includes('~')) {
    const struck = `$1${copied('~')}<strike>$2</strike>${copied('~')}$3`
    result = result.replace(/(^|&gt;|[ >*_`])~{1,2}([^~\r\n]+)~{1,2}([<*_`]?)/gm, struck)
  }
  return result
}

/** One to four "#", then words separated by single spaces. */
const headers = (html: string) =>
  html.replace(/^(#{1,4}) (\S+(?:[^\S\t-\r]\S+)*[^\S\t-\r]?)/gm, (_, { length }, text) => {
    return `<h${length}>${text}</h${length}>`
  })

const quoteStart = '<blockquote class="background-transparent-darker-before">'
const quoteEnd = '</blockquote>'

const quotes = (html: string) => {
  const blocks = around(html, '\n&lt;&lt;&lt;', (before) => {
    const start = before.indexOf('&gt;&gt;&gt;\n')
    if (start < 0) return undefined
    const text = before.slice(start + '&gt;&gt;&gt;'.length).trim()
    const markup = quoteStart + copied('&gt;&gt;&gt;') + text + copied('&lt;&lt;&lt;') + quoteEnd
    return { start, end: 0, markup }
  })
  const lines = blocks.replace(/^(&gt; ?)(.*)$/gm, `${quoteStart}${copied('$1')}$2${quoteEnd}`)
  // Quotes are blocks, so they need no line breaks around them.
  return lines
    .split(quoteStart)
    .map((part, index, parts) => (index < parts.length - 1 ? part.trimEnd() : part))
    .join(quoteStart)
    .split(quoteEnd)
    .map((part, index) => (index > 0 ? part.trimStart() : part))
    .join(quoteEnd)
}

/** Chat-style markdown. Links go first, so that markers inside a URL are ignored. */
export const markdownRules = (): Step => {
  const schemes = linkSchemes()
  const takeLinks = schemes && linksTo(schemes)
  const hasHeaders = settings.get('Markdown_Headers')
  return (message) => {
    if (takeLinks) takeLinks(message)
    let { html } = message
    if (hasHeaders && html.includes('# ')) html = headers(html)
    html = emphasise(html)
    if (html.includes('&gt;')) html = quotes(html)
    // A header already ends its line.
    message.html = html.includes('\n') ? html.replace(/(<\/h\d>)?\n/g, (_, end = '<br>') => end) : html
  }
}
