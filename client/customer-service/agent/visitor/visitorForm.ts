import { record } from '../../../foundation/data/checks'
import { accounts } from '../../../platform/accounts'
import { realtime } from '../../../platform/realtime'
import { rebased } from '../../../shell/forms/rebased'
import { withEntry } from '../../ChipsField'
import { fetchTags } from '../../definitions'
import { fetchDepartmentIds } from '../../departments'
import { fetchRows } from '../../fetchPage'
import { managesAll } from '../../managesAll'
import type { CustomField, CustomValues, LivechatRoom, Visitor } from '../../records'
import { fetchRoom, fetchVisitor, visibleFields } from './details'

/** The names of the tags that the user may give. Undefined where the server defines none: any text is a tag then. */
const fetchUsableTags = async () => {
  const [own, tags] = await Promise.all([fetchDepartmentIds(accounts.userId()!), fetchTags()])
  if (tags.length === 0) return undefined
  return tags
    .filter(({ departments }) => managesAll() || departments.length === 0 || departments.some((id) => own.includes(id)))
    .map(({ name }) => name)
}

export const mayRemoveTag = (name: string, usable: string[] | undefined) =>
  managesAll() || !usable || usable.includes(name)

const valuesOf = (fields: CustomField[], stored?: CustomValues | null): CustomValues =>
  Object.fromEntries(fields.map(({ _id }) => [_id, stored?.[_id] ?? '']))

/** What the records hold of the form's values. */
const valuesIn = (visitor: Visitor, room: LivechatRoom, fields: Record<CustomField['scope'], CustomField[]>) => ({
  name: visitor.name ?? '',
  email: visitor.visitorEmails?.[0]?.address ?? '',
  phone: visitor.phone?.[0]?.phoneNumber ?? '',
  visitorData: valuesOf(fields.visitor, visitor.livechatData),
  topic: room.topic ?? '',
  tags: room.tags ?? [],
  roomData: valuesOf(fields.room, room.livechatData),
})

/** A page may give its visitor values of any length, which a field would take seconds to show. */
const shown = record<ReturnType<typeof valuesIn>>()

export const loadVisitorForm = async (visitorId: string, roomId: string) => {
  const [visitor, room, { rows: known }, usableTags] = await Promise.all([
    fetchVisitor(visitorId),
    fetchRoom(roomId),
    fetchRows('livechat/custom-fields', 'customFields', { count: 100 }),
    fetchUsableTags().catch(() => undefined),
  ])
  const fields = { visitor: visibleFields(known, 'visitor'), room: visibleFields(known, 'room') }
  const values = shown(valuesIn(visitor, room, fields))!
  return { loaded: { visitor, room, fields, usableTags, values }, ...values, tag: '' }
}

export type VisitorValues = Awaited<ReturnType<typeof loadVisitorForm>>

/** Text that was cut for its field is sent whole. */
export const saveVisitorForm = ({ loaded, tag, ...edited }: VisitorValues) => {
  const { visitor, room, fields, values } = loaded
  const { name, email, phone, visitorData, topic, tags, roomData } = rebased(
    { ...edited, tags: withEntry(edited.tags, tag) },
    values,
    valuesIn(visitor, room, fields),
  )
  // The number of a chat by SMS is its address.
  const guest = { _id: visitor._id, name, email, ...(!room.sms && { phone }), livechatData: visitorData }
  return realtime.call('livechat:saveInfo', guest, { _id: room._id, topic, tags, livechatData: roomData })
}
