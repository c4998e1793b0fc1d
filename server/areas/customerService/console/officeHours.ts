/*
 * Keeps the opening hours of each weekday for a server and tells whether the office is open now.
 * Saving changes the entry of a day in place, so it relies on `officeHours` handing back the same
 * array for the same server; `isOfficeOpen` then sees the new hours on its next call.
 */
import type { LivechatOfficeHour } from '../../../../client/customer-service/console/records'
import { perServer } from '../../../core/area'
import { check } from '../../../core/check'
import { ServerError } from '../../../core/errors'
import type { Server } from '../../../core/server'

const days = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday']

export const officeHours = perServer(() =>
  days.map((day, index): LivechatOfficeHour => ({ day, start: '07:00', finish: '19:00', open: index < 5 })),
)

/** Whether the office hours let agents be online now. */
export const isOfficeOpen = (server: Server) => {
  const { data } = server
  if (!data.setting('Livechat_enable_office_hours')) return true
  if (data.setting('Livechat_allow_online_agents_outside_office_hours')) return true
  const now = new Date()
  // This gives HH:MM with leading zeros, so comparing the strings compares the times. It is also
  // why saving insists on two digits on each side of the colon.
  const time = now.toISOString().slice(11, 16)
  // `getUTCDay` starts the week with Sunday as 0, the list with Monday: Monday is (1 + 6) % 7 = 0,
  // and Sunday is (0 + 6) % 7 = 6.
  const { start, finish, open } = officeHours(server)[(now.getUTCDay() + 6) % 7]
  // In UTC the hours may run over midnight.
  return open && (start <= finish ? start <= time && time < finish : start <= time || time < finish)
}

export const registerOfficeHours = (server: Server) => {
  server.rest('GET', 'livechat/office-hours', (request) => {
    request.requirePermission('view-livechat-officeHours')
    return { officeHours: officeHours(server) }
  })

  server.method('livechat:saveOfficeHours', function (day, start, finish, open) {
    this.requirePermission('view-livechat-officeHours')
    check(start, 'string')
    check(finish, 'string')
    check(open, 'boolean')
    const stored = officeHours(server).find((hours) => hours.day === day)
    if (!stored || ![start, finish].every((time) => /^\d\d:\d\d$/.test(time)))
      throw new ServerError(400, 'Invalid hours')
    Object.assign(stored, { start, finish, open })
  })
}
