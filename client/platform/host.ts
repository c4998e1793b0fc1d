/** What the phone app gives the client. A feature declares the plugins that it uses. */
export interface PhoneShell {
  server: string
}

declare global {
  interface Window {
    /** Set by the phone app before the client starts: its pages are local, so it names the server. */
    parlonetShell?: PhoneShell
  }
}

export const phoneShell = window.parlonetShell

/** The player of a link may lead its frame here, so that another client is around this one. */
const isWithinClient = (frame: Window): boolean => {
  if (frame.parent === frame) return false
  try {
    if (frame.parent.document.getElementById('public-config')) return true
  } catch {
    // Another site's page.
  }
  return isWithinClient(frame.parent)
}

/** The page that shows the client in a frame, and may choose its user. Without one, the client's own window. */
export const embedder: Window = isWithinClient(window) ? window : parent

/** The URL under which the page was served, and where the server's paths begin. It ends with a slash. */
export const baseURI = document.baseURI

let secure = false

export const useSecureAddresses = (on: boolean) => {
  secure = on
}

/** Returns the absolute URL of a path on the server, wherever the page itself came from. */
export const absoluteURL = (path = '') => {
  const address = new URL(path, phoneShell?.server ?? baseURI)
  if (secure && address.protocol === 'http:' && address.hostname !== 'localhost') address.protocol = 'https:'
  return address.href
}

/** Returns the URL for a request. A page served by the server uses its own origin, whatever the public URL is. */
export const requestURL = (path: string) => (phoneShell ? absoluteURL(path) : new URL(path, baseURI).href)

/** The same as a root-relative path, for use in markup. */
export const pathOnServer = (path: string) => (phoneShell ? absoluteURL('.') : new URL('.', baseURI).pathname) + path

/** Excludes tablets, which have room for the desktop layout. */
export const isPhone = /iPhone|iPod|Android.*Mobile/.test(navigator.userAgent)

/** Neither a phone, a tablet nor a television. A device that doesn't say counts as a desktop computer. */
export const isDesktop = !/Mobi|Android|iPhone|iPod|iPad|Tablet(?! PC)|Silk|TV\b/.test(navigator.userAgent)
