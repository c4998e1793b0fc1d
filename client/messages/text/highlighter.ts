import type { LanguageFn } from 'highlight.js'
import highlighter from 'highlight.js/lib/common'

const folder = '../../../node_modules/highlight.js/es/languages'
const definitions = import.meta.glob<LanguageFn>(
  ['../../../node_modules/highlight.js/es/languages/*.js', '!**/*.js.js'],
  {
    import: 'default',
  },
)
const newNames: Record<string, string> = { htmlbars: 'handlebars', nimrod: 'nim', tex: 'latex' }

/** Each language costs a whole run, so only those that people paste are tried, on the first lines. */
const guessed = 'bash cpp csharp css go java javascript json php python ruby rust sql typescript xml yaml'.split(' ')
const guessedLength = 1000
/** Less than this is chance: plain text holds a word of some language too. */
const sureEnough = 4
const longest = 50_000
/** With more coloured spans a block would take long to draw. */
const mostSpans = 1200

const guess = (code: string) => {
  const { language, relevance } = highlighter.highlightAuto(code.slice(0, guessedLength), guessed)
  return relevance >= sureEnough ? language : undefined
}

/** Nothing for a language that isn't known. */
export const colour = async (code: string, named?: string) => {
  const language = named ?? guess(code)
  if (!language || code.length > longest) return undefined
  if (!highlighter.getLanguage(language)) {
    const define = definitions[`${folder}/${newNames[language] ?? language}.js`]
    if (!define) return undefined
    highlighter.registerLanguage(language, await define())
  }
  const html = highlighter.highlight(code, { language, ignoreIllegals: true }).value
  return html.split('<span').length > mostSpans ? undefined : { html, language }
}
