import { Emitter } from './emitter'
import type { LoginResult, MethodArgs } from './methods'
import { nonreactive, ReactiveVar } from './reactivity'
import { type Connection, isPassing, type RealtimeError, realtime } from './realtime'
import { sha256 } from './sha256'
import { localStore } from './storage'

interface Login {
  userId: string
  token: string
}

type UserSelector = string | { username: string } | { email: string }

const key = 'pn-login'
const user = new ReactiveVar<string | null>(null)
const loggingIn = new ReactiveVar(false)
let attempts = 0
const events = new Emitter()
let ending = new AbortController()
/** The tokens of logouts that the server has yet to hear of. */
const unheard = new Set<string | undefined>()

/** The stored login. Read on every call, because other tabs change it too. */
const stored = () => {
  const login = localStore.parsed<Login>(key)
  return typeof login?.userId === 'string' && typeof login.token === 'string' ? login : undefined
}

/** Of a refused login its user's id stays, by which his other tabs know that he hasn't logged out. */
const forget = (isRefused: boolean) =>
  isRefused ? localStore.set(key, JSON.stringify({ userId: stored()?.userId })) : localStore.remove(key)

const begin = (userId: string) => {
  user.set(userId)
  realtime.setUser(userId)
  events.emit('login', userId)
}

/** Ends the login and clears everything that belonged to it. Every kind of logout goes through here. */
const end = async ({ notifyServer = true, isRefused = false } = {}) => {
  const userId = nonreactive(() => user.get())
  if (!userId) return
  if (isRefused) events.emit('refused', userId)
  const login = stored()
  if (login?.userId === userId) {
    forget(isRefused)
    if (notifyServer) unheard.add(login.token)
  }
  user.set(null)
  realtime.setUser(null)
  const isHeard = notifyServer && nonreactive(() => realtime.status().connected)
  if (isHeard) events.emit('leaving', userId, realtime.call.bind(realtime))
  const serverLogout = isHeard && realtime.call('logout')
  ending.abort()
  ending = new AbortController()
  events.emit('logout', userId, isRefused)
  // The login ends locally, whatever the server responds. Without an answer, `resume` tells it again.
  if (serverLogout) await serverLogout.then(() => unheard.delete(login?.token), console.warn)
}

const admit = ({ id, token }: LoginResult) => {
  const isNew = user.get() !== id
  const wasStored = stored()?.token === token
  // The server has already replaced the old user with the new one.
  if (isNew) end({ notifyServer: false })
  localStore.set(key, JSON.stringify({ userId: id, token }))
  events.emit('token', wasStored)
  if (isNew) begin(id)
}

/** Calls a method that logs a user in. */
const enter = async <Name extends 'login' | 'resetPassword' | 'verifyEmail'>(
  method: Name,
  ...args: MethodArgs<Name>
) => {
  attempts++
  loggingIn.set(true)
  try {
    // Whoever logs in too often is told so. The present login may end while the next one is being made.
    const options = { repeatable: method === 'login', patient: false, userId: null }
    admit((await realtime.apply(method, args, options)) as LoginResult)
  } finally {
    loggingIn.set(--attempts > 0)
  }
}

/** How a server turns a user away. After any other error the login is tried again: its end deletes drafts and keys. */
const refusals: unknown[] = [
  401,
  403,
  'error-app-user-is-not-allowed-to-login',
  'error-invalid-email',
  'error-user-is-not-activated',
  'no-valid-email',
]

/** Ends the login here if it has ended in another tab, and returns the stored one. */
const mirror = () => {
  const login = stored()
  const userId = user.get()
  if (login?.userId !== userId) end({ isRefused: localStore.parsed<Partial<Login>>(key)?.userId === userId })
  return login
}

/**
 * Resumes the stored login on each new connection, which also checks that it is still valid. Logouts that the server has
 * missed come first.
 */
const resume = async (call: Connection['call']): Promise<void> => {
  const login = mirror()
  const [token = login?.token] = unheard
  if (!token) return
  try {
    const admission = await call('login', { resume: token })
    if (stored()?.token === token) return admit(admission)
    // Logged out meanwhile, here or in another tab.
    events.emit('leaving', admission.id, call)
    await call('logout')
  } catch (error) {
    if (stored()?.token === token) {
      if (!refusals.includes((error as RealtimeError).error)) throw error
      forget(true)
      accounts.refuse()
    } else if (isPassing(error)) throw error
  }
  unheard.delete(token)
  return resume(call)
}

/** Follows a login or logout in another tab. */
const follow = () => {
  const login = mirror()
  if (login && login.userId !== user.get()) accounts.loginWithToken(login.token).catch(() => {})
}

/** Passwords are only sent as digests. */
const hashed = async (password: string) => ({ digest: await sha256(password), algorithm: 'sha-256' })

/** A string with an "@" is an email address, any other a username. */
export const passwordLogin = async (user: UserSelector, password: string) => ({
  user: typeof user !== 'string' ? user : user.includes('@') ? { email: user } : { username: user },
  password: await hashed(password),
})

export const accounts = {
  /** Restores the stored login and follows changes in other tabs. */
  start() {
    realtime.introduce = resume
    addEventListener('storage', follow)
    const login = stored()
    // Show the user's cached data before the server has confirmed the login.
    if (login) begin(login.userId)
  },

  userId: () => user.get(),

  loggingIn: () => loggingIn.get(),

  stored,

  /** Logs in with any credentials that the server accepts: a password, a stored token as `resume`, a one-time code. */
  login: (record: Record<string, unknown>) => enter('login', record),

  loginWithPassword: (user: UserSelector, password: string) =>
    accounts.loginFunctions.loginWithPassword(user, password),

  loginWithToken: (token: string) => accounts.login({ resume: token }),

  /** Ways to log in, by name. Features add theirs, and may replace one by another that calls it. */
  loginFunctions: {
    loginWithPassword: async (user: UserSelector, password: string) =>
      accounts.login(await passwordLogin(user, password)),
    // biome-ignore lint/suspicious/noExplicitAny: each way asks for something else
  } as Record<string, (...args: any[]) => Promise<void>>,

  /** Sets a new password with the token from an email, and logs in. */
  resetPassword: async (token: string, password: string) => enter('resetPassword', token, await hashed(password)),

  /** Verifies an email address with the token sent to it, and logs in. */
  verifyEmail: (token: string) => enter('verifyEmail', token),

  logout: () => end(),

  /** Ends a login that no longer holds, as it has expired. What the user has yet to send waits until he is back. */
  refuse: () => end({ isRefused: true }),

  /** Ends the user's logins everywhere but in this browser. */
  async logoutOtherClients() {
    const admission = await realtime.call('getNewToken')
    admit({ ...admission, id: user.get()! })
    await realtime.call('removeOtherTokens')
  },

  /** Calls `listener` at each login, and now if a user is logged in. */
  onLogin(listener: (userId: string) => void) {
    nonreactive(() => {
      const userId = user.get()
      if (userId) listener(userId)
    })
    return events.on('login', listener)
  },

  /**
   * Calls `listener` whenever a token has been stored, also a new one for the same user. `wasStored` is true if it only
   * resumes the login that this tab or another had stored.
   */
  onToken: (listener: (wasStored: boolean) => void) => events.on('token', listener),

  /**
   * Calls `listener` right before the server hears of a logout, which may be later on a broken line. What it sends with
   * `call` still goes out in the user's name.
   */
  onLeaving: (listener: (userId: string, call: Connection['call']) => void) => events.on('leaving', listener),

  /** Calls `listener` right before a login is refused. */
  onRefused: (listener: (userId: string) => void) => events.on('refused', listener),

  /** Calls `listener` once for each login that ends, however it ends. */
  onLogout: (listener: (userId: string, isRefused: boolean) => void) => events.on('logout', listener),

  /** Runs work that must not outlive the current login: the `ended` signal aborts at logout. */
  duringLogin: <R>(work: (ended: AbortSignal) => R) => work(ending.signal),
}
