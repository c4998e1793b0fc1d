/*
 * Asks for the custom fields and the tags over the realtime connection, and puts each answer
 * through its own check before a caller gets it.
 */
import { passing, record } from '../foundation/data/checks'
import { realtime } from '../platform/realtime'
import type { CustomField, LivechatTag } from './records'

const checkField = record<CustomField>([], ['_id'])
const checkTag = record<LivechatTag>([], ['name', 'departments'])

export const fetchCustomFields = async () => passing(checkField, await realtime.call('livechat:getCustomFields'))
export const fetchTags = async () => passing(checkTag, await realtime.call('livechat:getTagsList'))
