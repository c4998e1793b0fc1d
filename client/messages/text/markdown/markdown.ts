import { settings } from '../../../foundation/settings'
import { onDemand } from '../../../platform/onDemand'
import { takeCode } from '../code'
import type { Rendering } from '../rendering'
import { markdownRules } from './markdownRules'

const marked = onDemand(() => import('./marked'))

const parser = () => settings.get('Markdown_Parser')

export const code = () => parser() !== 'disabled' && parser() !== 'marked' && takeCode

export const markdown = () => {
  if (parser() === 'disabled') return undefined
  return parser() === 'marked' ? marked()?.markedStep() : markdownRules()
}

/** Runs the chosen parser alone on a message whose `html` is escaped already. Code and links stay in its tokens. */
export const parseMessageNotEscaped = (message: Rendering) => {
  for (const step of [code(), markdown()]) if (step) step(message)
  return message
}
