// Runs as a worker of its own: a text can be made to keep a grammar busy for minutes.
import type { LanguageFn, Mode } from 'highlight.js'
import highlighter from 'highlight.js/lib/core'
import type { Coloured } from './codeColours'

const folder = '../../../node_modules/highlight.js/es/languages'
const definitions = import.meta.glob<LanguageFn>(
  ['../../../node_modules/highlight.js/es/languages/*.js', '!**/*.js.js'],
  {
    import: 'default',
  },
)
const newNames: Record<string, string> = { htmlbars: 'handlebars', nimrod: 'nim', tex: 'latex' }

/** Each candidate costs a full pass, so only common languages are tried, and only on the first lines. */
const guessed = 'bash cpp csharp css go java javascript json php python ruby rust sql typescript xml yaml'.split(' ')
const guessedLength = 1000
/** A lower score is chance: plain text contains some keywords too. */
const minRelevance = 4
const maxLength = 50_000
/** With more coloured spans a block would take long to draw. */
const maxSpans = 1200

/** The languages that a grammar embeds, as HTML embeds JavaScript. */
const embeddedIn = (grammar: object) => {
  const parts = new Set([grammar])
  for (const part of parts) for (const value of Object.values(part)) if (value instanceof Object) parts.add(value)
  return [...parts].flatMap((part: Mode) => part.subLanguage ?? [])
}

/** Fetches a language, with those that it embeds. */
const load = async (language: string) => {
  const define = definitions[`${folder}/${newNames[language] ?? language}.js`]
  if (!define || highlighter.getLanguage(language)) return
  highlighter.registerLanguage(language, await define())
  await Promise.all(embeddedIn(highlighter.getLanguage(language)!).map(load))
}

const guess = async (code: string) => {
  await Promise.all(guessed.map(load))
  const { language, relevance } = highlighter.highlightAuto(code.slice(0, guessedLength), guessed)
  return relevance >= minRelevance ? language : undefined
}

export type Answer = { state: 'loaded' } | { state: 'done'; coloured?: Coloured } | { state: 'failed'; reason: string }

const answer = (message: Answer) => self.postMessage(message)

/** Finds the language, and fetches it with all that its colouring needs. */
const prepare = async (code: string, named: string | undefined) => {
  const language = named ?? (await guess(code))
  if (!language || code.length > maxLength) return undefined
  await load(language)
  // An alias such as "js" is known only once its language is loaded.
  if (!highlighter.getLanguage(language)) await import('highlight.js/lib/common')
  return highlighter.getLanguage(language) && language
}

const colour = (code: string, language: string): Coloured | undefined => {
  const html = highlighter.highlight(code, { language, ignoreIllegals: true }).value
  return html.split('<span').length > maxSpans ? undefined : { html, language }
}

self.onmessage = async ({ data: { code, language: named } }: MessageEvent<{ code: string; language?: string }>) => {
  try {
    const language = await prepare(code, named)
    answer({ state: 'loaded' })
    answer({ state: 'done', coloured: language ? colour(code, language) : undefined })
  } catch (error) {
    answer({ state: 'failed', reason: String(error) })
  }
}
