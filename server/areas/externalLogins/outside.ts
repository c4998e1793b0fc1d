import type { UserRecord } from '../../../client/foundation/data/records'
import type { LoginService } from '../../../client/foundation/users/loginServices'
import { randomId } from '../../../client/platform/random'
import { perServer } from '../../core/area'
import { digest } from '../../core/credentials'
import { ServerError } from '../../core/errors'
import { html, type Reply } from '../../core/replies'
import type { HttpRequest } from '../../core/request'
import type { Server } from '../../core/server'
import type { DeclaredSetting } from '../../core/settings'
import { Table } from '../../core/table'

export const loginServices = perServer(() => new Table<LoginService>())

/** The outside sites are served under this machine's other name, so that the browser sees another origin. */
export const outsideURL = (server: Server, path: string) =>
  `${server.url.replace('localhost', '127.0.0.1')}/outside/${path}`

export const requireOn = ({ data }: Server, setting: DeclaredSetting) => {
  if (!data.setting(setting)) throw new ServerError(403, 'This way to log in is switched off')
}

/** Returns the address if it leads back to the chat server. */
export const requireOwn = (server: Server, address: string | null | undefined) => {
  if (!address?.startsWith(`${server.url}/`)) throw new ServerError(400, 'Unknown return address')
  return address
}

export const userWithPassword = ({ data, credentials }: Server, username: unknown, password: unknown) => {
  const user = data.users.findOne({ username: String(username) })
  return user && credentials.isPassword(user._id, digest(String(password))) ? user : undefined
}

/** Proofs that a user has signed in at a provider. Each works once. */
export class Tickets {
  readonly #users = new Map<string, UserRecord>()

  issue(user: UserRecord, ticket = randomId(32)) {
    this.#users.set(ticket, user)
    return ticket
  }

  redeem(ticket: unknown) {
    const user = this.#users.get(String(ticket))
    this.#users.delete(String(ticket))
    return user
  }

  require(ticket: unknown) {
    const user = this.redeem(ticket)
    if (!user) throw new ServerError(403, 'No matching login attempt found')
    return user
  }
}

/** A value as a literal inside a script element. */
export const literal = (value: unknown) => JSON.stringify(value).replaceAll('<', '\\u003c')

export const page = (body: string) =>
  html(`<!doctype html><html lang="en"><meta name="viewport" content="width=device-width"><title>Example Corp</title>
<style>body{font:15px system-ui;max-width:300px;margin:40px auto}label,input{display:block;margin:4px 0 12px}</style>${body}`)

export const scriptPage = (script: string) => page(`<script>${script}</script>`)

/** A provider's sign-in page, which knows the stand-in's users. `answer` gets no user if they refuse. */
export const addSignInPage = (
  server: Server,
  path: string,
  title: string,
  answer: (user: UserRecord | undefined, request: HttpRequest) => Reply,
) => {
  const form = (note = '') =>
    page(`<h1>${title}</h1><p>${note}</p><form method="post">
<label>Company username <input name="username" autofocus></label>
<label>Company password <input name="password" type="password"></label>
<button>Sign in</button> <button name="refuse" value="yes">Refuse</button></form>`)

  server.route('GET', `/outside/${path}`, () => form())
  server.route('POST', `/outside/${path}`, (request) => {
    const { username, password, refuse } = request.body
    if (refuse) return answer(undefined, request)
    const user = userWithPassword(server, username, password)
    return user ? answer(user, request) : form('Wrong username or password.')
  })
}
