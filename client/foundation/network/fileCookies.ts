import { accounts } from '../../platform/accounts'

/** Returns whether the browser has done it. Without a value, the cookie is removed. */
const setCookie = (name: string, value: string | undefined, attributes: string) => {
  // The server decodes the legacy `escape` encoding.
  const cookie = `${name}=${escape(value ?? '')}`
  // biome-ignore lint/suspicious/noDocumentCookie: the newer interface is asynchronous, and missing on plain http
  document.cookie = `${cookie}; path=/${attributes}${value ? '' : '; max-age=0'}`
  return document.cookie.split('; ').some((kept) => kept.startsWith(cookie)) === Boolean(value)
}

const write = () => {
  const login = accounts.stored()
  const secure = location.protocol === 'https:' ? '; secure' : ''
  for (const [name, value] of Object.entries({ pn_uid: login?.userId, pn_token: login?.token })) {
    // In a frame of another site, browsers accept no other kind of cookie.
    setCookie(name, value, secure) || setCookie(name, value, '; SameSite=None; Secure; Partitioned')
  }
}

/** Keeps the login in two cookies, so that the browser's own requests for files and avatars are authenticated. */
export const startFileCookies = () => {
  write()
  accounts.onToken(write)
  accounts.onLogout(write)
}
