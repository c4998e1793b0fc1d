/*
 * Registers the methods that create and list services, and fills in a sample one. A service has no
 * record of its own: it is stored as a room of type "s", and its employees are that room's
 * subscriptions. Creating one inserts the room, adds the members and then copies the room's name
 * and organizations onto their subscriptions. Listing reads the same rooms and subscriptions back.
 * Both methods judge organizations by the roles in the stored user records.
 */
import type { UserRecord } from '../../../client/foundation/data/records'
import type { Organization } from '../../../client/vylo/records'
import { addMember, createRoom } from '../../chat/rooms'
import { userRef } from '../../chat/users'
import { check, checkArrayOf, checkOptional } from '../../core/check'
import { notAllowed, ServerError } from '../../core/errors'
import type { Server } from '../../core/server'
import { addSampleRoom } from '../../sample/fill'
import { ago, day, minute } from '../../sample/time'
import { organizations } from './sample'

/**
 * Gives the organization as the user's own role holds it, so the result serves both as proof of
 * belonging and as data to store. An unknown user, one without roles and an id that matches no
 * role all give undefined.
 */
const organizationOf = (user: UserRecord | undefined, id: unknown) =>
  user?.cvpData?.roles?.find(({ organization }) => organization.id === id)?.organization

/** A service is its room: the members are its employees. */
const roomFields = (fname: string, organization: Organization) => ({
  t: 's',
  fname,
  cvpOrganization: organization,
  cvpAllowedOrganizations: [{ id: organization.id }],
})

/**
 * Call it after the members have been added: it changes subscriptions that exist by then, and
 * `addMember` writes neither of these fields. The room must exist too.
 */
const markSubscriptions = ({ data }: Server, rid: string) => {
  const { fname, cvpAllowedOrganizations } = data.rooms.findOne(rid)!
  data.subscriptions.update({ rid }, { $set: { cvpService: { _id: rid, name: fname }, cvpAllowedOrganizations } })
}

export const sample = (server: Server) => {
  const { data } = server
  const rid = addSampleRoom(server, 'payroll', {
    ...roomFields('Payroll', organizations.accountants),
    members: ['ben', 'ann', 'dee', 'eve'],
    transcript: ['ben: Please vote, so that I can book the room.'],
    idle: 170 * minute,
  })
  markSubscriptions(server, rid)

  const [ben, ann] = ['ben', 'ann'].map((username) => userRef(data.users.findOne({ username })!))
  const startedAt = ago(day)
  const joinedUsers = [ben, ann].map(({ _id, name }) => ({ _id, name }))
  // The call starts one day ago and ends 12 minutes less than a day ago, so it lasted 12 minutes.
  const cvpCall = { id: 'payroll-call', status: 'ENDED', startedAt, endedAt: ago(day - 12 * minute), joinedUsers }
  // Inserted straight into the table rather than through `postMessage`, so no hooks run and no
  // unread counters change here.
  data.messages.insert({ rid, t: 'vylo_call', msg: '', u: ben, ts: startedAt, cvpCall })

  const question = 'When shall we close the month?'
  const choices = [
    { id: 'choice_1', value: 'Thursday morning', usernames: ['ben', 'dee'] },
    { id: 'choice_2', value: 'Friday afternoon', usernames: ['eve'] },
  ]
  const poll = { question, choices, duration: { hours: 23, minutes: 0 } }
  data.messages.insert({ rid, t: 'vylo_poll', msg: question, u: ben, ts: ago(175 * minute), poll })
}

export const register = (server: Server) => {
  const { data } = server

  server.method('createService', function (service) {
    const user = this.requireUser()
    check(service, 'object')
    const { name, description, usernames, organization: sent } = service
    check(name, 'string')
    check(description, 'string')
    checkArrayOf(usernames, 'string')
    // Optional at this point so that a missing organization gets its own error code below instead
    // of a failed type check.
    checkOptional(sent, 'object')
    if (!name.trim()) throw new ServerError('SERVICE_NAME_REQUIRED')
    // Needed before the `every` test below, which would pass for an empty list.
    if (usernames.length === 0) throw new ServerError('SERVICE_EMPLOYEES_REQUIRED')
    if (!sent) throw new ServerError('SERVICE_ORGANIZATION_REQUIRED')
    // Only the id is taken from the argument. What gets stored comes from the caller's own role.
    const organization = organizationOf(user, sent.id)
    if (!organization) throw notAllowed()
    // Duplicates go first, because `addMember` inserts a subscription without looking for an
    // earlier one. An unknown username becomes undefined here and fails the next test, which is
    // why `employee!` holds further down.
    const employees = [...new Set(usernames)].map((username) => data.users.findOne({ username }))
    if (!employees.every((employee) => organizationOf(employee, organization.id))) {
      throw new ServerError('SERVICE_USER_IS_NOT_EMPLOYEE_IN_SELECTED_ORGANIZATION')
    }
    // With the organization id "a1", "Payroll & Tax" becomes "payroll-tax-a1". A name without any
    // letter or digit, such as "!!!", becomes "service-a1".
    const words = name.toLowerCase().match(/[\p{L}\d]+/gu) ?? ['service']
    const slug = [...words, organization.id].join('-')
    // Names that differ only in case or punctuation share a slug, so "payroll!" is refused where
    // "Payroll" exists in the same organization.
    if (data.rooms.findOne({ t: 's', 'cvpOrganization.id': organization.id, $or: [{ fname: name }, { name: slug }] })) {
      throw new ServerError('SERVICE_ALREADY_EXIST')
    }
    // No owner is passed, so the caller becomes a member only if listed among the usernames.
    const room = createRoom(server, { ...roomFields(name, organization), name: slug, description })
    for (const employee of employees) addMember(server, employee!, room)
    markSubscriptions(server, room._id)
  })

  server.method('getServiceList', function () {
    const user = this.requireUser()
    return data.rooms.find({ t: 's' }).flatMap(({ _id: rid, fname, ts, cvpOrganization }) => {
      // The caller needs a role in the organization, not a membership in the room. Rooms of other
      // organizations drop out through the empty array.
      const own = organizationOf(user, cvpOrganization?.id)
      if (!own) return []
      const usernames = data.subscriptions.find({ rid }).map(({ u }) => u.username!)
      return {
        name: fname!,
        usernames,
        organization: { name: own.name, abbreviation: own.abbreviation },
        createdAt: ts!,
      }
    })
  })
}
