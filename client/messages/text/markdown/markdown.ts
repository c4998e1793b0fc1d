import { settings } from '../../../foundation/settings'
import { onDemand } from '../../../platform/onDemand'
import { takeCode } from '../code'
import { markdownRules } from './markdownRules'

const marked = onDemand(() => import('./marked'))

const parser = () => settings.get('Markdown_Parser')

export const code = () => parser() !== 'disabled' && parser() !== 'marked' && takeCode

export const markdown = () => {
  if (parser() === 'disabled') return undefined
  return parser() === 'marked' ? marked()?.markedStep() : markdownRules()
}
