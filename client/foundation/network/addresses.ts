import { accounts } from '../../platform/accounts'
import { baseURI, phoneShell, useSecureAddresses } from '../../platform/host'
import { settings } from '../settings'

export const isURL = (text: string) => /^(https?:\/\/|data:)./i.test(text)

export const withoutEndSlash = (text: string | undefined) => (text ?? '').trim().replace(/\/+$/, '')

interface Place {
  /** Through the content-delivery network, where the server has one. */
  cdn?: boolean
  /** An absolute URL, including the server's origin. */
  full?: boolean
  _cdn_prefix?: string
  _root_url_path_prefix?: string
  _site_url?: string
}

/** The phone app's pages are local, so cookies don't reach the server: an address on it carries the login instead. */
const withLogin = (address: string, server: string) => {
  const { href: root } = new URL(server, phoneShell?.server)
  const url = new URL(address, root)
  // A path may lead out of the server's folder.
  if (!url.href.startsWith(root)) return url.href
  const login = accounts.stored()
  url.search += `${url.search ? '&' : '?'}pn_uid=${login?.userId ?? null}&pn_token=${login?.token ?? null}`
  return url.href
}

export const _getURL = (path: string, place: Place) => {
  if (isURL(path)) return path
  const [name = '', query] = path.split('?')
  const question = query ? `?${query}` : ''
  const prefix = withoutEndSlash(place._root_url_path_prefix)
  const siteURL = withoutEndSlash(place._site_url) || withoutEndSlash(phoneShell?.server)
  // The site's address may include the prefix already.
  const site = prefix && siteURL.endsWith(prefix) ? siteURL.slice(0, -prefix.length) : siteURL
  const delivery = withoutEndSlash(place._cdn_prefix)
  const relative = withoutEndSlash(`${prefix}/${name.trim().replace(/^\/+/, '')}`) + question
  if (phoneShell) return withLogin(site + relative, `${site}${prefix}/`)
  if (place.cdn && delivery) return delivery + relative
  return place.full ? site + relative : relative
}

const rootPath = new URL(phoneShell?.server ?? baseURI).pathname

/** Returns the URL for a path on the server, such as an avatar, a file or an icon. */
export const getURL = (path: string, { cdn = true, full = false } = {}) =>
  _getURL(path, {
    cdn,
    full,
    _cdn_prefix: settings.get('CDN_PREFIX'),
    _root_url_path_prefix: rootPath,
    _site_url: settings.get('Site_Url'),
  })

export const followForceSSL = () => settings.onload('Force_SSL', (_key, value) => useSecureAddresses(value === true))
