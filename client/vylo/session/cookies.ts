import { config } from '../config'

/** What the platform leaves in its session cookie. The server checks the whole of it. */
export interface PlatformSession {
  /** The user's id on the platform. */
  id?: number
  /** In seconds. */
  createdAt: number | string
  expiresIn: number | string
}

export const COOKIE_AUTH = `cvp_auth_${config.APP_ENV}`

/** Returns the empty text for a cookie that is missing or can't be decoded. */
const getCookie = (name: string) => {
  const entry = document.cookie.split(/;\s*/).find((entry) => entry.startsWith(`${name}=`))
  try {
    return decodeURIComponent(entry?.slice(name.length + 1) ?? '')
  } catch {
    return ''
  }
}

/** The platform session, unless there is none or it has expired. */
export const getCVPAuth = (): PlatformSession | null => {
  try {
    const session = JSON.parse(getCookie(COOKIE_AUTH) || 'null')
    if (!session?.createdAt || !session.expiresIn) return null
    const end = Number.parseInt(session.createdAt, 10) + Number.parseInt(session.expiresIn, 10)
    // Times that are no numbers are for the server to judge.
    return Math.floor(Date.now() / 1000) >= end ? null : session
  } catch (error) {
    // The parser's message would quote the cookie.
    console.error('Could not parse user cookie', (error as Error).name)
    return null
  }
}

/** Ends the platform session, so that the next visit doesn't log the same user in again. */
export const removePlatformCookies = () => {
  const names = [COOKIE_AUTH, 'XSRF-TOKEN', 'laravel_session', 'cvp_session', `cvp_session_${config.APP_ENV}`]
  // A cookie goes only by the domain for which it was written, which may be any that this host belongs to.
  const labels = location.hostname.split('.')
  const domains = labels.map((_, index) => `; domain=${labels.slice(index).join('.')}`)
  for (const name of names) {
    for (const domain of ['', ...domains]) {
      // biome-ignore lint/suspicious/noDocumentCookie: the cookie store is asynchronous, and missing in web views
      document.cookie = `${name}=; max-age=0; path=/${domain}`
    }
  }
}
