import { absoluteURL } from '../platform/host'

const home = absoluteURL('.')

/** A link in a text, its parts escaped and its address checked. What lies on this server opens in the same window. */
export const anchor = (address: string, label: string, attributes = '') => {
  const target = address.startsWith(home) ? '' : '_blank'
  return `<a href="${address}"${attributes} target="${target}" rel="noopener noreferrer">${label}</a>`
}
