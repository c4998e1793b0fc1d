/*
 * Serves the avatars of users and rooms, and lets users change them. Pictures are held in the
 * server's files under the path at which they are requested, so the username is part of the key. A
 * change checks the caller's right, writes or deletes that entry and tells the signed-in clients.
 * An observer on the users table keeps the keys in step when an account is renamed or removed.
 */
import type { Caller } from '../core/caller'
import { check, checkOptional } from '../core/check'
import { digest } from '../core/credentials'
import { invalid, notAllowed, ServerError } from '../core/errors'
import { isLoopback } from '../core/loopback'
import { content, fileReply } from '../core/replies'
import type { HttpRequest } from '../core/request'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Accounts > Avatar', {
    Accounts_AvatarExternalProviderUrl: '',
  }),
]

/**
 * Indexed by a sum over the name, so reordering or extending the list changes the colours that
 * names get.
 */
const colours = ['#8b5cf6', '#0f9d6e', '#d97706', '#db2777', '#2563eb', '#0891b2', '#65a30d', '#dc2626', '#7c3aed']

/**
 * Draws the first letter or digit of the name, in any script, so "_anna" shows A and a name with
 * neither shows a question mark. No markup character from the name can reach the SVG this way.
 */
const draw = (name: string) => {
  const letter = /[\p{L}\p{N}]/u.exec(name)?.[0].toUpperCase() ?? '?'
  // The same name gets the same colour each time: "Al" is 65 + 108 = 173, and 173 % 9 = 2 picks
  // #d97706. An empty name sums to 0 and takes the first colour.
  const sum = [...name].reduce((total, character) => total + character.charCodeAt(0), 0)
  const colour = colours[sum % colours.length]
  return content(
    'svg',
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 200"><rect width="200" height="200" fill="${colour}"/>
<text x="100" y="100" dy=".36em" text-anchor="middle" fill="#fff" font-family="Inter, system-ui, sans-serif"
 font-size="100" font-weight="600">${letter}</text></svg>`,
    { 'cache-control': 'max-age=3600' },
  )
}

/** A symmetric pattern of squares as a data address, in place of a picture from an outside service. */
const pattern = (seed: string) => {
  const bits = digest(seed)
  const squares = Array.from({ length: 25 }, (_, index) => {
    // Columns mirror around the middle one through the distance from x = 2, so 15 digits decide 25
    // squares. Index 5 (x 0, y 1) and index 9 (x 4, y 1) both read digit 5. An odd digit fills the
    // square, and the + 1 leaves a border of one unit.
    const [x, y] = [index % 5, Math.floor(index / 5)]
    return Number.parseInt(bits[y * 3 + Math.abs(x - 2)], 16) % 2 ? `M${x + 1} ${y + 1}h1v1h-1z` : ''
  })
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 7 7"><path d="M0 0h7v7h-7z" fill="#e8f2ff"/>
<path d="${squares.join('')}" fill="#2563eb"/></svg>`
  return `data:image/svg+xml;base64,${btoa(svg)}`
}

/** The stand-in stays on this machine: it fetches only data addresses and its own host. */
export const fetchPicture = async (url: string) => {
  const isLocal = url.startsWith('data:') || isLoopback(url)
  // A redirect counts as a failure, since following it could lead off this machine. A failed fetch
  // and a refused address both end as undefined and give the same error below.
  const answer = isLocal ? await fetch(url, { redirect: 'error' }).catch(() => undefined) : undefined
  const type = answer?.headers.get('content-type')
  if (!answer?.ok || !type?.startsWith('image/')) {
    // A data address can hold a whole picture, so the error carries only its start.
    throw new ServerError('error-avatar-invalid-url', 'Invalid avatar URL', { url: url.slice(0, 100) })
  }
  return { name: 'avatar', type, bytes: Buffer.from(await answer.arrayBuffer()) }
}

/** Serves the picture that `server.files` holds under the path, or else an initial on a colour. */
export const register = (server: Server) => {
  const { data, files } = server

  const avatar = (request: HttpRequest, name = '') => {
    const picture = files.get(request.path)
    return picture ? fileReply(picture, request) : draw(name)
  }

  /** Returns the name of the user whose picture the caller wants to change: their own, unless an id is given. */
  const requireOwner = (caller: Caller, userId: unknown) => {
    const own = caller.requireUser()
    checkOptional(userId, 'string')
    // The setting governs changes to one's own picture only; for another user the permission
    // decides instead. Passing one's own id counts as one's own.
    if (userId && userId !== own._id) caller.requirePermission('edit-other-user-info')
    else if (!data.setting('Accounts_AllowUserAvatarChange')) throw notAllowed()
    const username = data.users.findOne(userId ?? own._id)?.username
    if (!username) throw invalid('user')
    return username
  }

  server.method('setAvatarFromService', async function (blob, _contentType, service, userId) {
    // Refuses before anything is fetched. The name returned here is not kept, as it may be out of
    // date once the fetch ends.
    requireOwner(this, userId)
    check(blob, 'string')
    check(service, 'string')
    const picture = await fetchPicture(blob)
    // The user may have been renamed meanwhile.
    const username = requireOwner(this, userId)
    files.set(`/avatar/${username}`, picture)
    server.notifyLogged('updateAvatar', { username })
  })

  server.method('resetAvatar', function (userId) {
    const username = requireOwner(this, userId)
    files.delete(`/avatar/${username}`)
    server.notifyLogged('updateAvatar', { username })
  })

  server.method('getAvatarSuggestion', function () {
    // Seeded with the id rather than the username, so a rename leaves the suggestion as it was.
    const gravatar = { service: 'gravatar', contentType: 'image/svg+xml', blob: pattern(this.requireUser()._id) }
    return { gravatar, facebook: null, google: null, github: null, gitlab: null, linkedin: null, twitter: null }
  })

  data.users.onChange((action, { username }, before) => {
    const picture = files.get(`/avatar/${before?.username}`)
    // Most updates to a user leave the username alone and stop here. A rename from anna to ann
    // moves the picture to /avatar/ann, while a removal just deletes it.
    if (!picture || (action !== 'removed' && username === before?.username)) return
    files.delete(`/avatar/${before?.username}`)
    if (action !== 'removed') files.set(`/avatar/${username}`, picture)
  })

  server.route('GET', '/avatar/room/:rid', (request) => {
    const room = data.rooms.findOne(request.params.rid)
    return avatar(request, room?.fname || room?.name)
  })

  server.route('GET', '/avatar/*username', (request) => {
    const { username } = request.params
    // A name that belongs to no user still gets a drawing, from the name in the address.
    return avatar(request, data.users.findOne({ username })?.name || username)
  })
}
