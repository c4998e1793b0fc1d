declare global {
  interface Window {
    /** Set by a server that writes its address into the widget's page. */
    SERVER_URL?: string
  }
}

/** Without a trailing slash. Unless told otherwise, it is the server that the widget's folder lies on. */
export const serverUrl = (
  window.SERVER_URL ||
  new URLSearchParams(location.search).get('serverUrl') ||
  new URL('..', document.baseURI).href
).replace(/\/+$/, '')

export const avatarUrlFor = (username?: string) => username && `${serverUrl}/avatar/${encodeURIComponent(username)}`

export const attachmentUrlFor = (path: string) => serverUrl + path
