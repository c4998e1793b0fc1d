import { Roles, RoomRoles, UserRoles } from '../foundation/data/collections'
import { computed } from '../platform/reactivity'

/** Users' roles that have a description, by user and by room and user. One query serves all messages on the page. */
const held = computed(() => {
  const described = Roles.find({ description: { $exists: true, $ne: '' } }).fetch()
  const byHolder = new Map<string, string[]>()
  const note = (holder: string, roles: string[]) => {
    const descriptions = described.filter(({ _id }) => roles?.includes(_id)).map(({ description }) => description!)
    if (descriptions.length > 0) byHolder.set(holder, descriptions)
  }
  for (const { _id, roles } of UserRoles.find()) note(_id, roles)
  for (const { rid, u, roles } of RoomRoles.find()) note(`${rid} ${u._id}`, roles)
  return byHolder
})

/** Returns a user's global roles and their roles in a room. Reactive. */
export const roleTags = (rid: string, userId: string) => {
  const holders = held()
  return [...new Set([...(holders.get(userId) ?? []), ...(holders.get(`${rid} ${userId}`) ?? [])])]
}
