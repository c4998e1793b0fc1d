/*
 * Renders a message with a complete markdown parser, set up once per step from the settings. The
 * step unescapes the message, parses it, and stores the resulting markup back. The renderers
 * escape what they take from tokens and hide finished code, links and pictures in the message, so
 * the surrounding text stays open to later steps.
 */
import { Marked, type Token } from 'marked'
import { settings } from '../../../foundation/settings'
import { isDrawing } from '../../../platform/drawings'
import { isTooComplex } from '../../../platform/heavyTexts'
import { escapeHTML, safeAddress, unescapeHTML } from '../../../platform/markup'
import { anchor } from '../anchor'
import { codeBlock, inlineCode } from '../code'
import { coloured } from '../codeColours'
import { hide, type Rendering, type Step, typed } from '../rendering'

/**
 * The order matters. Long dashes go first, or "---" would become "–-". For each kind of quote,
 * those at a start or after an opening character are turned first, and what is left must be
 * closing: "b" gives “b”, and it's gives it’s. Single quotes precede double ones, whose pattern
 * accepts a ‘ before them.
 */
const curl = (text: string) =>
  text
    .replaceAll('---', '—')
    .replaceAll('--', '–')
    .replaceAll('...', '…')
    .replace(/(^|[-—/([{"\s])'/g, '$1‘')
    .replaceAll("'", '’')
    .replace(/(^|[-—/([{‘\s])"/g, '$1“')
    .replaceAll('"', '”')

/** Full markdown. Code and links are hidden, so that later steps never see user-written attributes. */
export const markedStep = (): Step => {
  // The renderers get no message from the parser, so the step sets it here before parsing. This
  // holds only while parsing is synchronous: with an await in between, another message could take
  // its place.
  let message: Rendering
  const source = (text: string) => typed(message, escapeHTML(text))
  /** Escaped, too. A formula in it must be put back before it is checked. */
  const addressOf = (href: string) => {
    const address = source(href)
    return safeAddress(unescapeHTML(address)) === undefined ? undefined : address
  }

  const parser = new Marked({
    gfm: settings.get('Markdown_Marked_GFM'),
    breaks: settings.get('Markdown_Marked_Breaks'),
    pedantic: settings.get('Markdown_Marked_Pedantic'),
  })
  // Without tags in its grammar the parser escapes them, whatever they enclose.
  parser.use({ tokenizer: { html: () => undefined, tag: () => undefined } })
  // Returning undefined means "no table here"; false would make the parser fall back to its own
  // tokenizer.
  if (!settings.get('Markdown_Marked_Tables')) parser.use({ tokenizer: { table: () => undefined } })
  // An unset value counts as on, so lists are joined only on an explicit false.
  if (settings.get('Markdown_Marked_SmartLists') === false) {
    // The parser always begins a new list where the bullet changes.
    parser.use({ hooks: { postprocess: (html) => html.replaceAll('</ul>\n<ul>\n', '') } })
  }
  if (settings.get('Markdown_Marked_Smartypants')) {
    parser.use({
      walkTokens: (token: Token) => {
        // A text token with children is drawn from those, so only the innermost text is changed.
        // Code has other token types and keeps its quotes.
        if (token.type === 'text' && !token.tokens) token.text = curl(token.text)
      },
    })
  }
  parser.use({
    renderer: {
      code({ text, lang }) {
        // Only the first word after the fence names the language: "js title" gives "js".
        const language = lang?.match(/\S+/)?.[0]
        const code = source(text)
        // Colouring takes the plain text. Without a language or a result, the escaped code is
        // shown instead.
        const html = (language && coloured(unescapeHTML(code), language)?.html) || code
        return hide(message, codeBlock(html, language), code)
      },
      codespan({ text }) {
        const code = source(text)
        return hide(message, inlineCode(code), code)
      },
      blockquote({ tokens }) {
        return `<blockquote class="background-transparent-darker-before">${this.parser.parse(tokens)}</blockquote>`
      },
      link({ href, title, tokens }) {
        const label = this.parser.parseInline(tokens)
        const address = addressOf(href)
        // [a](javascript:alert(1)) leaves "a", and a blank label gives no link, as there would be
        // nothing to click.
        if (address === undefined || !label.trim()) return label
        const attributes = `href="${address}"${title ? ` title="${source(title)}"` : ''}`
        const markup = `<a target="_blank" rel="nofollow noopener noreferrer" ${attributes}>${label}</a>`
        return hide(message, markup, label, { isLabelled: true })
      },
      image({ href, text }) {
        const address = addressOf(href)
        const label = source(text)
        if (address === undefined) return label
        const picture = isDrawing(address)
          ? anchor(address, label.trim() || address)
          : `<img src="${address}" alt="${label}">`
        return hide(message, picture, label)
      },
    },
  })

  return (rendering) => {
    message = rendering
    // The text arrives escaped, but the parser needs a real ">" to see a quote and does its own
    // escaping, so "&lt;" would be escaped twice.
    const text = unescapeHTML(message.html)
    // Thrown before parsing, so the message's html is still as it came.
    if (isTooComplex(text)) throw new RangeError('Too much markdown')
    message.html = parser.parse(text, { async: false })
  }
}
