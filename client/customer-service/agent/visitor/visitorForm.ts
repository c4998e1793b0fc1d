import { APIClient } from '../../../foundation/network/rest'
import { accounts } from '../../../platform/accounts'
import { realtime } from '../../../platform/realtime'
import { fetchDepartmentIds } from '../../departments'
import { managesAll } from '../../managesAll'
import type { CustomField, CustomValues } from '../../records'
import { fetchRoom, fetchVisitor, visibleFields } from './details'

/** The names of the tags that the user may give. Undefined where the server defines none: any text is a tag then. */
const fetchUsableTags = async () => {
  const [own, tags] = await Promise.all([fetchDepartmentIds(accounts.userId()!), realtime.call('livechat:getTagsList')])
  if (tags.length === 0) return undefined
  return tags
    .filter(({ departments }) => managesAll() || departments.length === 0 || departments.some((id) => own.includes(id)))
    .map(({ name }) => name)
}

export const mayRemoveTag = (name: string, usable: string[] | undefined) =>
  managesAll() || !usable || usable.includes(name)

const valuesOf = (fields: CustomField[], stored?: CustomValues | null): CustomValues =>
  Object.fromEntries(fields.map(({ _id }) => [_id, stored?.[_id] ?? '']))

export const loadVisitorForm = async (visitorId: string, roomId: string) => {
  const [visitor, room, { customFields }, usableTags] = await Promise.all([
    fetchVisitor(visitorId),
    fetchRoom(roomId),
    APIClient.v1.get('livechat/custom-fields', { count: 100 }),
    fetchUsableTags().catch(() => undefined),
  ])
  const known = customFields ?? []
  const fields = { visitor: visibleFields(known, 'visitor'), room: visibleFields(known, 'room') }
  return {
    loaded: { visitor, room, fields, usableTags },
    name: visitor.name ?? '',
    email: visitor.visitorEmails?.[0]?.address ?? '',
    phone: visitor.phone?.[0]?.phoneNumber ?? '',
    visitorData: valuesOf(fields.visitor, visitor.livechatData),
    topic: room.topic ?? '',
    tags: room.tags ?? [],
    roomData: valuesOf(fields.room, room.livechatData),
  }
}

export const saveVisitorForm = (values: Awaited<ReturnType<typeof loadVisitorForm>>) => {
  const { loaded, name, email, phone, visitorData, topic, tags, roomData } = values
  // The number of a chat by SMS is its address.
  const guest = { _id: loaded.visitor._id, name, email, ...(!loaded.room.sms && { phone }), livechatData: visitorData }
  return realtime.call('livechat:saveInfo', guest, { _id: loaded.room._id, topic, tags, livechatData: roomData })
}
