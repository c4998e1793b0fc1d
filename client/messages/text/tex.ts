import { settings } from '../../foundation/settings'
import { escapeHTML, unescapeHTML } from '../../platform/markup'
import { onDemand } from '../../platform/onDemand'
import { admitFormulas } from './gate'
import { hide, type Rendering, type Step, typed } from './rendering'

const katex = onDemand(async () => {
  const [{ default: renderer }, { isInFormula }] = await Promise.all([
    import('katex'),
    import('./formulaParts'),
    import('katex/dist/katex.css'),
  ])
  admitFormulas(isInFormula)
  return renderer
})

const brackets = { '\\[': '\\]', '\\(': '\\)' }
const dollars = { $$: '$$', $: '$' }

/** Limits on the length and nesting of TeX in one message. Anything beyond them stays as typed. */
const maxCharacters = 1500
const maxDepth = 12

/** With macro definitions or a column count, a short formula can demand unbounded work. */
const unbounded =
  /\\(?:[gex]?def|(?:future)?let|(?:re)?newcommand|providecommand)(?![a-z])|\\begin(?!\s*\{[a-z]+\*?\})|align(?:ed)?at\*?\}(?<!\\end\s*\{[a-z*]+\})(?!\s*\{\d\d?\})/i

const isTooDeep = (formula: string) => {
  let depth = 0
  for (const [mark] of formula.matchAll(/\\[a-z]+|\\.|[{}]/gi)) {
    if (['{', '\\left', '\\begin', '\\bgroup'].includes(mark) && ++depth > maxDepth) return true
    if (['}', '\\right', '\\end', '\\egroup'].includes(mark)) depth--
  }
  return false
}

const draw = (formula: string, displayMode: boolean) => {
  const renderer = katex()
  if (!renderer || unbounded.test(formula) || isTooDeep(formula)) return undefined
  try {
    return renderer.renderToString(formula, {
      displayMode,
      // A link could point anywhere, so only its text is rendered.
      macros: { '\\href': '\\@secondoftwo' },
      maxSize: 50,
      maxExpand: 200,
      strict: 'ignore',
    })
  } catch (error) {
    const kind = displayMode ? 'block' : 'inline'
    return `<span class="katex-error katex-${kind}-error">${escapeHTML((error as Error).message)}</span>`
  }
}

const take = (message: Rendering, closing: Record<string, string | undefined>) => {
  const { html } = message
  // Code that was left to a later step is skipped.
  const opening = /`+[^`]*`+|\$\$?|\\[[(]/g
  const unclosed = new Set<string>()
  let result = ''
  let done = 0
  let allowed = maxCharacters
  for (let found = opening.exec(html); found; found = opening.exec(html)) {
    const close = closing[found[0]]
    if (!close) continue
    const from = opening.lastIndex
    const to = unclosed.has(close) ? -1 : html.indexOf(close, from)
    if (to < 0) unclosed.add(close)
    const formula = html.slice(from, Math.max(from, to))
    if (!formula.trim()) {
      opening.lastIndex = found.index + 1
      continue
    }
    const source = html.slice(found.index, to + close.length)
    const isBlock = close === '$$' || close === '\\]'
    const tex = unescapeHTML(typed(message, formula))
    // The shortest formula costs as much as several characters, and so does each cell of a table.
    allowed -= tex.length + 5 * tex.split(/&|\\\\/).length
    // Shows the source until the renderer has loaded.
    const markup = (allowed >= 0 && draw(tex, isBlock)) || source
    result += html.slice(done, found.index) + hide(message, markup, source, { isBlock })
    done = opening.lastIndex = to + close.length
  }
  message.html = result + html.slice(done)
}

/** TeX formulas. They run before markdown, which would misread their symbols. */
export const formulas = (): Step | false | undefined => {
  const closing = {
    ...(settings.get('Katex_Parenthesis_Syntax') && brackets),
    ...(settings.get('Katex_Dollar_Syntax') && dollars),
  }
  const openings = Object.keys(closing)
  return (
    settings.get('Katex_Enabled') &&
    ((message) => openings.some((opening) => message.html.includes(opening)) && take(message, closing))
  )
}
