import { Roles, RoomRoles, UserRoles } from '../foundation/data/collections'
import { computed } from '../platform/reactivity'

/** The described roles that people hold, by user, and by room and user: one query for all messages of the page. */
const held = computed(() => {
  const described = Roles.find({ description: { $exists: true, $ne: '' } }).fetch()
  const byHolder = new Map<string, string[]>()
  const note = (holder: string, roles: string[]) => {
    const descriptions = described.filter(({ _id }) => roles.includes(_id)).map(({ description }) => description!)
    if (descriptions.length > 0) byHolder.set(holder, descriptions)
  }
  for (const { _id, roles } of UserRoles.find()) note(_id, roles)
  for (const { rid, u, roles } of RoomRoles.find()) note(`${rid} ${u._id}`, roles)
  return byHolder
})

/** What somebody is to everybody, and to the people of one room. Reactive. */
export const roleTags = (rid: string, userId: string) => {
  const holders = held()
  return [...new Set([...(holders.get(userId) ?? []), ...(holders.get(`${rid} ${userId}`) ?? [])])]
}
