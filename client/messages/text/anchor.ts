import { settings } from '../../foundation/settings'
import { escapeRegExp } from '../../platform/escapeRegExp'
import { absoluteURL } from '../../platform/host'

const home = absoluteURL('.')

/** Links to this server open in the same window. */
export const targetOf = (address: string) => (address.startsWith(home) ? '' : '_blank')

/** Builds a link from escaped parts and a checked address. */
export const anchor = (address: string, label: string, attributes = '') => {
  // The link to a quoted message has no label, and the quote has its own link.
  if (!label.trim()) return label
  return `<a href="${address}"${attributes} target="${targetOf(address)}" rel="noopener noreferrer">${label}</a>`
}

/** An administrator may allow more schemes, but none that executes code. */
export const linkSchemes = () =>
  String(settings.get('Markdown_SupportSchemesForLink') ?? '')
    .split(',')
    .filter((scheme) => /^[a-z][a-z\d+.-]*$/i.test(scheme) && !/^(javascript|vbscript|data|blob)$/i.test(scheme))
    .map(escapeRegExp)
    .join('|')
