import { settings } from '../../../foundation/settings'
import { onDemand } from '../../../platform/onDemand'
import { quoteLink } from '../../../rooms/permaLink'
import { takeCode } from '../code'
import type { Rendering, Step } from '../rendering'
import { markdownRules } from './markdownRules'

const marked = onDemand(() => import('./marked'))

const parser = () => settings.get('Markdown_Parser')

export const code = () => parser() !== 'disabled' && parser() !== 'marked' && takeCode

/** The quote itself shows below the text. */
const withoutQuoteLinks: Step = (message) => {
  message.html = message.html.replace(quoteLink, '')
}

export const markdown = () => {
  if (parser() === 'disabled') return withoutQuoteLinks
  return parser() === 'marked' ? marked()?.markedStep() : markdownRules()
}

/** Runs the chosen parser alone on a message whose `html` is escaped already. Code and links stay in its tokens. */
export const parseMessageNotEscaped = (message: Rendering) => {
  for (const step of [code(), markdown()]) if (step) step(message)
  return message
}
