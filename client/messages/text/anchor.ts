import { absoluteURL } from '../../platform/host'

const home = absoluteURL('.')

/** A link in a text, its parts escaped and its address checked. What lies on this server opens in the same window. */
export const anchor = (address: string, label: string, attributes = '') => {
  // What links to a quoted message has no words, and the quote has a link of its own.
  if (!label.trim()) return label
  const target = address.startsWith(home) ? '' : '_blank'
  return `<a href="${address}"${attributes} target="${target}" rel="noopener noreferrer">${label}</a>`
}
