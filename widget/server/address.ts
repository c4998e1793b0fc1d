declare global {
  interface Window {
    /** Set by a server that writes its address into the widget's page. */
    SERVER_URL?: string
  }
}

const withoutSlash = (address: string) => address.replace(/\/+$/, '')

const parameters = new URLSearchParams(location.search)

/** The widget runs in a window of its own, which the host page has opened. */
export const isPopout = parameters.get('mode') === 'popout'

const ownServer = withoutSlash(window.SERVER_URL || new URL('..', document.baseURI).href)
const named = parameters.get('serverUrl') ?? ''

/** Without a trailing slash. Unless told otherwise, it is the server that the widget's folder lies on. */
export const serverUrl = !window.SERVER_URL && /^https?:\/\/./.test(named) ? withoutSlash(named) : ownServer

/** Anyone can make a link that names a server of their own. Such a server must get nothing that belongs to another. */
export const isOwnServer = serverUrl === ownServer

export const avatarUrlFor = (username?: string) => username && `${serverUrl}/avatar/${encodeURIComponent(username)}`

export const attachmentUrlFor = (path: string) => serverUrl + path
