import { Emitter } from './emitter'
import type { Admission, MethodArgs } from './methods'
import { nonreactive, ReactiveVar } from './reactivity'
import { type Connection, RealtimeError, realtime } from './realtime'
import { sha256 } from './sha256'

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

/** The login that this browser keeps, read afresh: other tabs change it too. */
const stored = (): Login | undefined => JSON.parse(localStorage.getItem(key) ?? 'null') ?? undefined

const begin = (userId: string) => {
  user.set(userId)
  realtime.setUser(userId)
  events.emit('login', userId)
}

/** The one way out of a login, whichever door was taken. Nothing that belonged to it outlives this. */
const end = async ({ tellServer = true } = {}) => {
  const userId = nonreactive(() => user.get())
  if (!userId) return
  if (stored()?.userId === userId) localStorage.removeItem(key)
  user.set(null)
  realtime.setUser(null)
  const told = tellServer && nonreactive(() => realtime.status().connected) && realtime.call('logout')
  ending.abort()
  ending = new AbortController()
  events.emit('logout', userId)
  // Whatever the server makes of it, the login is over here.
  await Promise.allSettled([told])
}

const admit = ({ id, token }: Admission) => {
  const isNew = user.get() !== id
  // The server has put the new person in the place of the old one already.
  if (isNew) end({ tellServer: false })
  localStorage.setItem(key, JSON.stringify({ userId: id, token }))
  events.emit('token')
  if (isNew) begin(id)
}

/** Calls a method that lets somebody in. */
const enter = async <Name extends 'login' | 'resetPassword' | 'verifyEmail'>(
  method: Name,
  ...args: MethodArgs<Name>
) => {
  attempts++
  loggingIn.set(true)
  try {
    admit((await realtime.apply(method, args, { repeatable: method === 'login' })) as Admission)
  } finally {
    loggingIn.set(--attempts > 0)
  }
}

/** Whether an error says nothing about who asked, because the server was busy or out of reach. */
export const isPassing = (error: unknown) =>
  !(error instanceof RealtimeError) || ['connection-lost', 'too-many-requests', 500].includes(error.error)

/** Tells each new connection who is logged in, and finds out whether that still holds. */
const resume = async (call: Connection['call']): Promise<void> => {
  const login = stored()
  if (login?.userId !== user.get()) end()
  if (!login) return
  try {
    const admission = await call('login', { resume: login.token })
    if (stored()?.token === login.token) return admit(admission)
    // Logged out meanwhile, here or in another tab.
    await call('logout')
  } catch (error) {
    if (isPassing(error)) throw error
    if (stored()?.token === login.token) {
      localStorage.removeItem(key)
      end()
      return
    }
  }
  return resume(call)
}

/** Another tab has logged in or out: so does this one. */
const follow = () => {
  const login = stored()
  if (login?.userId === (user.get() ?? undefined)) return
  end()
  if (login) accounts.loginWithToken(login.token).catch(() => {})
}

/** A text with an "@" is an address, any other a name. A password leaves the page as a digest only. */
const hashed = async (password: string) => ({ digest: await sha256(password), algorithm: 'sha-256' })

export const passwordLogin = async (user: UserSelector, password: string) => ({
  user: typeof user !== 'string' ? user : user.includes('@') ? { email: user } : { username: user },
  password: await hashed(password),
})

export const accounts = {
  /** Logs in whoever this browser remembers, and follows its other tabs. */
  start() {
    realtime.introduce = resume
    addEventListener('storage', follow)
    const login = stored()
    // What the browser keeps of this person shows before the server has answered.
    if (login) begin(login.userId)
  },

  userId: () => user.get(),

  loggingIn: () => loggingIn.get(),

  stored,

  /** Logs in with whatever record the server takes for one: a password, a stored token as `resume`, a one-time code. */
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

  /** Sets a new password with the token from a letter, and logs in. */
  resetPassword: async (token: string, password: string) => enter('resetPassword', token, await hashed(password)),

  /** Confirms an address with the token from a letter, and logs in. */
  verifyEmail: (token: string) => enter('verifyEmail', token),

  logout: () => end(),

  /** Ends the person's logins everywhere but in this browser. */
  async logoutOtherClients() {
    const admission = await realtime.call('getNewToken')
    admit({ ...admission, id: user.get()! })
    await realtime.call('removeOtherTokens')
  },

  /** Calls `listener` at each login, and now if somebody is logged in. */
  onLogin(listener: (userId: string) => void) {
    nonreactive(() => {
      const userId = user.get()
      if (userId) listener(userId)
    })
    return events.on('login', listener)
  },

  /** Calls `listener` whenever a token has been stored, also a new one for the same user. */
  onToken: (listener: () => void) => events.on('token', listener),

  /** Calls `listener` once for each login that ends, however it ends. */
  onLogout: (listener: (userId: string) => void) => events.on('logout', listener),

  /** Does something that must not outlive the present login: `ended` aborts with it. */
  duringLogin: <R>(work: (ended: AbortSignal) => R) => work(ending.signal),
}
