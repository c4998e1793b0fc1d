import { Lexer, type MarkedToken, type Token, Tokenizer, type Tokens } from 'marked'
import { isDrawing } from '../../client/platform/drawings'
import { breakUpWords, isTooComplex, withoutSurplusAccents } from '../../client/platform/heavyTexts'
import { withEmoji } from './emoji'
import { typeset } from './typography'

/**
 * Markdown as elements. They are built from the parser's tokens and no text is ever read as HTML, so there is nothing
 * to sanitise.
 */

type Content = (Node | string)[]

const maxNesting = 100

/**
 * A single asterisk may also stand within a word, or between two numbers. Scripts without capitals often write words
 * without a space between them, and emphasise one all the same.
 */
const isPlain = (text: string, before = '') => text[0] !== text[1] && /[\p{LC}\p{N}]/u.test(before)

/** Knows no HTML and no task lists: their marks stay text. */
class PlainTokenizer extends Tokenizer {
  override html() {
    return undefined
  }

  override tag() {
    return undefined
  }

  override emStrong(...args: Parameters<Tokenizer['emStrong']>) {
    return isPlain(args[0], args[2]) ? undefined : super.emStrong(...args)
  }

  /** A single tilde strikes out only behind a space or another mark, as for the agent. Elsewhere it stands for "to". */
  override del(...args: Parameters<Tokenizer['del']>) {
    const [text, , before = ''] = args
    return text[1] !== '~' && /[^\s*>]/.test(before) ? undefined : super.del(...args)
  }
}

class TokenizerWithoutBareLinks extends PlainTokenizer {
  override url() {
    return undefined
  }
}

const element = (tag: string, content: Content = [], properties: object = {}) => {
  const made = Object.assign(document.createElement(tag), properties)
  made.append(...content)
  return made
}

const decodeEntities = (text: string) => {
  if (!/&#?\w+;/.test(text)) return text
  const escaped = text.replace(/&(?!#?\w+;)/g, '&amp;').replaceAll('<', '&lt;')
  return new DOMParser().parseFromString(`<p>${escaped}`, 'text/html').body.textContent!
}

/** An address that runs no script, opens no local file and embeds nothing but a picture. */
const safeAddress = (written: string) => {
  const address = decodeEntities(written)
  // Browsers overlook blanks and control characters in a scheme.
  const bare = address.replace(/[\s\p{Cc}]/gu, '')
  const isSafe = !/^(javascript|vbscript|file|data):/i.test(bare) || /^data:image\/(gif|png|jpeg|webp);/i.test(bare)
  return isSafe ? address : undefined
}

/** `isChat` switches on the habits of a chat: typography, and bold between single asterisks. */
const draw = (all: Token[], isChat: boolean) => {
  const drawAll = (tokens: Token[], depth: number, before?: string): Content =>
    tokens.flatMap((token, index) =>
      depth >= maxNesting ? token.raw : drawOne(token as MarkedToken, depth, tokens[index - 1]?.raw.at(-1) ?? before),
    )

  const drawOne = (token: MarkedToken, depth: number, before?: string): Content | Content[number] => {
    const inside = ({ tokens = [] }: { tokens?: Token[] }) => drawAll(tokens, depth + 1, before)
    const row = (tag: string, cells: Tokens.TableCell[]) =>
      element(
        'tr',
        cells.map((cell) => element(tag, inside(cell), { align: cell.align ?? '' })),
      )

    switch (token.type) {
      case 'text':
        if (token.tokens) return inside(token)
        return decodeEntities(isChat ? typeset(withEmoji(token.raw), before) : token.raw)
      case 'escape':
        return token.text
      case 'paragraph':
        return element('p', inside(token))
      case 'heading':
        return element(`h${token.depth}`, inside(token))
      case 'em':
        return element(isChat && token.raw.startsWith('*') ? 'strong' : 'em', inside(token))
      case 'strong':
      case 'del':
      case 'blockquote':
        return element(token.type, inside(token))
      case 'br':
      case 'hr':
        return element(token.type)
      case 'codespan':
        return element('code', [token.text], { translate: false })
      case 'code':
        return element('pre', [element('code', [token.text])], { translate: false })
      case 'list': {
        const items = token.items.map((item) => element('li', inside(item)))
        return token.ordered ? element('ol', items, { start: token.start }) : element('ul', items)
      }
      case 'table':
        return element('table', [row('th', token.header), ...token.rows.map((cells) => row('td', cells))])
      case 'link':
      case 'image': {
        const address = safeAddress(token.href)
        if (address === undefined) return token.raw
        // A link to a quoted message, which an attachment shows.
        if (token.type === 'link' && !token.text.trim()) return []
        const title = token.title ? { title: decodeEntities(token.title) } : {}
        if (token.type === 'image' && !isDrawing(address)) {
          return element('img', [], { src: address, alt: token.text, ...title })
        }
        const label = token.raw.startsWith('[') ? inside(token) : [token.text || address]
        return element('a', label, { href: address, target: '_blank', rel: 'noopener noreferrer', ...title })
      }
      case 'space':
      case 'def':
        return []
      default:
        return token.raw
    }
  }

  return drawAll(all, 0)
}

/** The text of a chat message. One that would take the parser seconds is shown as typed. */
export const renderMarkdown = (typed: string) => {
  const text = withoutSurplusAccents(typed)
  const content = isTooComplex(text, 2 * maxNesting)
    ? [text]
    : draw(Lexer.lex(text, { gfm: true, tokenizer: new PlainTokenizer() }), true)
  const drawn = element('div', content)
  breakUpWords(drawn)
  return [...drawn.childNodes]
}

/** A single paragraph with emphasis and written links, and no more. */
export const renderInlineMarkdown = (text: string) =>
  draw(Lexer.lexInline(text, { gfm: true, tokenizer: new TokenizerWithoutBareLinks() }), false)
