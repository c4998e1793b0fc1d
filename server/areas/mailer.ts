/*
 * Writes emails to an outbox for each server: chosen messages of a room to a list of people, or a
 * bulk mail to the users a query selects. Both methods check their input completely before the
 * first mail goes through `send`. Bulk mails carry a personal link, whose parts
 * `Mailer:unsubscribe` takes to leave that user out of later ones.
 */
import type { UserRecord } from '../../client/foundation/data/records'
import { decode } from '../../client/platform/ejson'
import type { Selector } from '../../client/platform/store/selector'
import { emailPattern, findUserByEmail } from '../chat/users'
import { perServer } from '../core/area'
import { check, checkArrayOf, checkOptional, parseJson } from '../core/check'
import { invalid, ServerError } from '../core/errors'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [publicSettings('Email > SMTP', { From_Email: 'team@parlonet.example' })]

export const permissions = {
  'access-mailer': ['admin'],
  'mail-messages': ['admin', 'user'],
}

/** The stand-in sends no email: it keeps them here. */
export const outbox = perServer((): { to: string[]; subject: string; text: string }[] => [])

/** The ids of the users who want no bulk email. */
const unsubscribed = perServer(() => new Set<string>())

/** Stands in the link by which somebody unsubscribes. */
const createdAt = (user?: UserRecord) => new Date(user?.createdAt ?? Number.NaN).getTime()

export const register = (server: Server) => {
  const { data } = server

  // One outbox entry holds all recipients, while server.mail is called once for each address.
  const send = (to: string[], subject: string, text: string) => {
    outbox(server).push({ to, subject, text })
    for (const address of to) server.mail(address, text)
  }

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
    // Users without an address are left out. The filter is needed because splitting an empty
    // string gives one empty entry. Typed addresses are parted by commas alone, as a space would
    // fail the check below.
    const to = [...users.flatMap(({ emails }) => emails?.[0]?.address ?? []), ...to_emails.split(',').filter(Boolean)]
    const email = to.find((address) => !/^\S+@\S+$/.test(address))
    // One bad address stops the whole mail, and the error names it.
    if (email) throw invalid('email', { email })
    // Searching within the room leaves out ids that belong to other rooms. The messages are put in
    // order of time, whatever the order of the ids.
    const chosen = data.messages.find({ rid: room._id, _id: { $in: messages } }, { sort: { ts: 1 } })
    send(to, subject, chosen.map(({ u, msg }) => `${u.username}: ${msg}`).join('\n'))
  })

  server.method('Mailer.sendMail', function (from, subject, body, dryrun, query) {
    this.requirePermission('access-mailer')
    check(from, 'string')
    check(subject, 'string')
    check(body, 'string')
    checkOptional(dryrun, 'string')
    check(query, 'string')
    if (!emailPattern.test(from)) throw new ServerError('error-invalid-from-address', 'Invalid sender')
    if (!body.includes('[unsubscribe]')) throw new ServerError('error-missing-unsubscribe-link', 'No unsubscribe link')
    // An empty query selects all users.
    const selector = query ? decode(parseJson(query)) : {}
    check(selector, 'object')
    const sender = findUserByEmail(server, from)
    // The sender needs an account only for a dry run, since that is where the trial mail goes.
    if (dryrun && !sender) throw invalid('user')
    // A dry run goes to the sender alone, even one who has unsubscribed.
    const users = dryrun
      ? [sender!]
      : data.users.find(selector as Selector).filter(({ _id }) => !unsubscribed(server).has(_id))
    for (const user of users) {
      const { _id, name = '', emails } = user
      const email = emails?.[0]?.address
      if (!email) continue
      // The first word is the first name and the rest the last name: "Ann van Dam" gives "Ann" and
      // "van Dam".
      const [fname, ...rest] = name.split(' ')
      const unsubscribe = `${server.url}/mailer/unsubscribe/${_id}/${createdAt(user)}`
      const tags: Record<string, string> = { name, fname, lname: rest.join(' '), email, unsubscribe }
      // Only these five tags are replaced. Other words in brackets stay as they are.
      const text = body.replace(/\[(name|fname|lname|email|unsubscribe)]/g, (_, tag) => tags[tag])
      send([email], subject, text)
    }
  })

  server.method('Mailer:unsubscribe', (userId, time) => {
    check(userId, 'string')
    check(time, 'string')
    // The time from the link must equal the user's creation time. For an unknown user createdAt
    // gives NaN, which differs from every number, so that case is refused here too.
    if (createdAt(data.users.findOne(userId)) !== Number(time)) {
      throw invalid('user')
    }
    unsubscribed(server).add(userId)
  })
}
