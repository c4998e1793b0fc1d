import type { Caller } from '../core/caller'
import { check, checkOptional } from '../core/check'
import { notAllowed, ServerError } from '../core/errors'
import { content, fileReply } from '../core/replies'
import type { HttpRequest } from '../core/request'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Accounts > Avatar', {
    Accounts_AvatarExternalProviderUrl: '',
  }),
]

const colours = ['#8b5cf6', '#0f9d6e', '#d97706', '#db2777', '#2563eb', '#0891b2', '#65a30d', '#dc2626', '#7c3aed']

const draw = (name: string) => {
  const letter = /[\p{L}\p{N}]/u.exec(name)?.[0].toUpperCase() ?? '?'
  const colour = colours[Math.abs(letter.charCodeAt(0) - 65) % colours.length]
  return content(
    'svg',
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 200"><rect width="200" height="200" fill="${colour}"/>
<text x="100" y="100" dy=".36em" text-anchor="middle" fill="#fff" font-family="Inter, system-ui, sans-serif"
 font-size="100" font-weight="600">${letter}</text></svg>`,
    { 'cache-control': 'max-age=3600' },
  )
}

/** The stand-in stays on this machine: it fetches only data addresses and its own host. */
const fetchPicture = async (url: string) => {
  const isLocal = /^(data:|http:\/\/(localhost|127\.0\.0\.1)(:\d+)?\/)/.test(url)
  const answer = isLocal ? await fetch(url, { redirect: 'error' }).catch(() => undefined) : undefined
  const type = answer?.headers.get('content-type')
  if (!answer?.ok || !type?.startsWith('image/')) {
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
    if (userId && userId !== own._id) caller.requirePermission('edit-other-user-info')
    else if (!data.setting('Accounts_AllowUserAvatarChange')) throw notAllowed()
    const username = data.users.findOne(userId ?? own._id)?.username
    if (!username) throw new ServerError('error-invalid-user', 'Invalid user')
    return username
  }

  server.method('setAvatarFromService', async function (blob, _contentType, service, userId) {
    const username = requireOwner(this, userId)
    check(blob, 'string')
    check(service, 'string')
    files.set(`/avatar/${username}`, await fetchPicture(blob))
    server.notifyLogged('updateAvatar', { username })
  })

  server.method('resetAvatar', function (userId) {
    const username = requireOwner(this, userId)
    files.delete(`/avatar/${username}`)
    server.notifyLogged('updateAvatar', { username })
  })

  server.route('GET', '/avatar/room/:rid', (request) => {
    const room = data.rooms.findOne(request.params.rid)
    return avatar(request, room?.fname || room?.name)
  })

  server.route('GET', '/avatar/*username', (request) => {
    const { username } = request.params
    return avatar(request, data.users.findOne({ username })?.name || username)
  })
}
