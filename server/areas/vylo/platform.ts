/*
 * Plays the platform around the chat: its pages, its sign-in, its addresses for the client and the
 * organisations a room is open to. A sign-in on the page leaves a cookie with a platform token,
 * which loginCVPUser exchanges for a chat token; loginToCVP goes from email and password to a chat
 * token directly. Two hooks add to what the chat does, one for the language of a message and one
 * for the scope of a room when a member joins.
 */
import type { UserRecord } from '../../../client/foundation/data/records'
import type { PublicConfig } from '../../../client/vylo/config'
import { findUserByEmail } from '../../chat/users'
import { check } from '../../core/check'
import { digest } from '../../core/credentials'
import { ServerError } from '../../core/errors'
import { content, html } from '../../core/replies'
import type { Server } from '../../core/server'
import { publicSettings } from '../../core/settings'
import { noInstallersPage, picture, signInPage, widgetPage } from './pages'

export { fillPlatformSample as sample } from './sample'

export const settings = [publicSettings('Push', { Push_enable: true })]

export const hints = ({ url }: Server) => [
  'On the platform    ann has one role and lands in general; cy has roles in two organisations;',
  '                   flo is a customer (try a phone); nils belongs to no organisation',
  `                   the client inside one of its pages: ${url}/platform/widget`,
]

export const publicConfig = ({ url }: { url: string }): PublicConfig => ({
  APP_ENV: 'local',
  APP_RELEASE: '1.0.1',
  CVP_HOME_URL: `${url}/platform`,
  CVP_VYLO_URL: `${url}/`,
  CVP_API_URL: `${url}/platform`,
  CVP_BLOG_URL: `${url}/platform/blog`,
  INSTALLERS_URL: `${url}/platform/files`,
})

/** The cookie that the platform leaves for a user who has signed in there. */
export const platformCookie = ({ credentials }: Server, { _id, cvpData }: UserRecord) => {
  // Issued under 'platform', the same word that loginCVPUser looks it up with.
  const { token } = credentials.issue(_id, 'platform', 1)
  // createdAt is in seconds, not milliseconds, and expiresIn amounts to one day. The JSON is
  // percent-encoded because quotes and commas are not allowed in a cookie's value.
  const session = { id: cvpData?.id, createdAt: Math.floor(Date.now() / 1000), expiresIn: 86_400, token }
  return { name: 'cvp_auth_local', value: encodeURIComponent(JSON.stringify(session)) }
}

/** Plays the business platform: its pages, its sign-in, and the scope that it gives every room. */
export const register = (server: Server) => {
  const { data, credentials } = server
  // A function, so that the address is read when the configuration is asked for.
  server.publicConfig = () => publicConfig(server)

  // Gives undefined alike for an unknown user, an inactive one and a wrong password, so callers
  // answer all three the same way.
  const withPassword = (user: UserRecord | undefined, password: unknown) =>
    user?.active && credentials.isPassword(user._id, digest(String(password))) ? user : undefined

  server.route('GET', '/platform', () => html(signInPage()))
  server.route('GET', '/platform/widget', () => html(widgetPage(server.url)))
  server.route('GET', '/platform/pictures/:file', ({ params }) => {
    // Exactly two capitals: 'AB.svg' gives AB, while 'ab.svg' gives no picture.
    const letters = /^([A-Z]{2})\.svg$/.exec(params.file)?.[1]
    return letters ? content('svg', picture(letters)) : undefined
  })
  server.route('GET', '/platform/files/:product/:release/:file', () => ({ ...html(noInstallersPage()), status: 404 }))
  server.route('POST', '/platform', ({ body, query }) => {
    // The email is tried first, then the username. loginToCVP accepts the email only.
    const named = findUserByEmail(server, body.user) ?? data.users.findOne({ username: body.user })
    const user = withPassword(named, body.password)
    if (!user) return { ...html(signInPage(true)), status: 401 }
    const { name, value } = platformCookie(server, user)
    const goto = query.get('goto')
    // goto counts only if it starts with this server's address and a slash. Without the slash, a
    // longer host name that begins the same way would pass.
    const location = goto?.startsWith(`${server.url}/`) ? goto : `${server.url}/`
    // Status 303 makes the browser fetch the target with GET after the POST.
    return { status: 303, headers: { location, 'set-cookie': `${name}=${value}; Path=/; SameSite=Lax` } }
  })

  server.method('loginCVPUser', (session) => {
    check(session, 'object')
    const login = credentials.find(String(session.token), 'platform')
    if (!login) throw new ServerError('401', 'Unauthorized')
    return { token: credentials.issue(login.userId).token }
  })

  server.method('loginToCVP', (email, password) => {
    if (!email || !password) throw new ServerError('400', 'A field is missing')
    const user = withPassword(findUserByEmail(server, email), password)
    if (!user) throw new ServerError('401', 'Unauthorized')
    return { token: credentials.issue(user._id).token }
  })

  server.method('banner/dismiss', function (banner) {
    const { _id, banners = {} } = this.requireUser()
    check(banner, 'object')
    // Rebuilds the whole map with one banner marked as read. An unknown id changes nothing.
    const read = Object.entries(banners).map(([id, held]) => [id, id === banner.id ? { ...held, read: true } : held])
    data.users.update(_id, { $set: { banners: Object.fromEntries(read) } })
  })

  server.hooks.on('messageReceived', (draft, { language }) => {
    if (typeof language === 'string') draft.language = language
  })

  // A direct conversation has the scope of both members. Any other room has the one that it was created with, or none.
  server.hooks.on('memberAdded', (user, { _id: rid }) => {
    const { t, cvpAllowedOrganizations: given = [] } = data.rooms.findOne(rid)!
    // In a direct conversation the scope grows with each member: ann brings 5, then flo adds 12.
    const own = t === 'd' ? (user.cvpData?.roles ?? []).map(({ organization }) => organization) : []
    // The set drops ids that both sides share.
    const ids = new Set([...given, ...own].map(({ id }) => id))
    // Without this, a room that has no scope would be given an empty one.
    if (ids.size === 0) return
    const $set = { cvpAllowedOrganizations: [...ids].map((id) => ({ id })) }
    data.rooms.update(rid, { $set })
    // Subscriptions carry their own copy of the scope, which must match the room's.
    data.subscriptions.update({ rid }, { $set })
  })
}
