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

/** The address under which the page was served, and where the server's paths begin. It ends with a slash. */
export const baseURI = document.baseURI

let secure = false

export const useSecureAddresses = (on: boolean) => {
  secure = on
}

/** The address of a path of the server, wherever the page itself came from. */
export const absoluteURL = (path = '') => {
  const address = new URL(path, phoneShell?.server ?? baseURI)
  if (secure && address.protocol === 'http:' && address.hostname !== 'localhost') address.protocol = 'https:'
  return address.href
}

/** Where to ask the server for something: a page that came from it asks there, however others should reach it. */
export const requestURL = (path: string) => (phoneShell ? absoluteURL(path) : new URL(path, baseURI).href)

/** The same from the site's root, as it stands in markup. */
export const pathOnServer = (path: string) => (phoneShell ? absoluteURL('.') : new URL('.', baseURI).pathname) + path

/** Small and held in the hand: tablets have the room of a desktop. */
export const isPhone = /iPhone|iPod|Android.*Mobile/.test(navigator.userAgent)
