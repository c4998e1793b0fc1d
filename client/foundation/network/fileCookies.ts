import { accounts } from '../../platform/accounts'

const setCookie = (name: string, value: string | undefined) => {
  const secure = location.protocol === 'https:' ? '; secure' : ''
  // The server decodes the legacy `escape` encoding.
  const content = value ? escape(value) : '; max-age=0'
  // biome-ignore lint/suspicious/noDocumentCookie: the newer interface is asynchronous, and missing on plain http
  document.cookie = `${name}=${content}; path=/${secure}`
}

const write = () => {
  const login = accounts.stored()
  setCookie('pn_uid', login?.userId)
  setCookie('pn_token', login?.token)
}

/** Keeps the login in two cookies, so that the browser's own requests for files and avatars are authenticated. */
export const startFileCookies = () => {
  write()
  accounts.onToken(write)
  accounts.onLogout(write)
}
