import { perServer } from '../core/area'
import { check, checkArrayOf } from '../core/check'
import { ServerError } from '../core/errors'
import type { Server } from '../core/server'

export const permissions = {
  'access-mailer': ['admin'],
  'mail-messages': ['admin', 'user'],
}

/** The stand-in sends no email: it keeps them here. */
export const outbox = perServer((): { to: string[]; subject: string; text: string }[] => [])

export const register = (server: Server) => {
  const { data } = server

  server.method('mailMessages', function (request) {
    this.requirePermission('mail-messages')
    check(request, 'object')
    const { rid, to_users, to_emails, subject, messages } = request
    const room = this.requireRoom(rid)
    checkArrayOf(to_users, 'string')
    check(to_emails, 'string')
    check(subject, 'string')
    checkArrayOf(messages, 'string')
    const users = data.users.find({ username: { $in: to_users } })
    const to = [...users.flatMap(({ emails }) => emails?.[0]?.address ?? []), ...to_emails.split(',').filter(Boolean)]
    const email = to.find((address) => !/^\S+@\S+$/.test(address))
    if (email) throw new ServerError('error-invalid-email', 'Invalid email', { email })
    const chosen = data.messages.find({ rid: room._id, _id: { $in: messages } }, { sort: { ts: 1 } })
    outbox(server).push({ to, subject, text: chosen.map(({ u, msg }) => `${u.username}: ${msg}`).join('\n') })
  })
}
