import { accounts } from '../../platform/accounts'

const setCookie = (name: string, value: string | undefined) => {
  const secure = location.protocol === 'https:' ? '; secure' : ''
  // The server undoes this older kind of escaping.
  const content = value ? escape(value) : '; max-age=0'
  // biome-ignore lint/suspicious/noDocumentCookie: the newer interface is asynchronous, and missing on plain http
  document.cookie = `${name}=${content}; path=/${secure}`
}

const write = () => {
  const login = accounts.stored()
  setCookie('pn_uid', login?.userId)
  setCookie('pn_token', login?.token)
}

/** The browser's own requests for files and avatars carry the login in two cookies, for as long as it lasts. */
export const startFileCookies = () => {
  write()
  accounts.onToken(write)
  accounts.onLogout(write)
}
