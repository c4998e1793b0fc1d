/*
 * Fetches the room and visitor records that the panel and its forms share, passing them through
 * the record checks, and picks the custom fields to display.
 */
import { checkRoom } from '../../../foundation/data/checks'
import { APIClient } from '../../../foundation/network/rest'
import { checkVisitor } from '../../checks'
import type { CustomField, LivechatRoom } from '../../records'

/** What the visitor's panel gives to the forms that it shows in its place. */
export interface FormDetails {
  roomId: string
  save(): void
  cancel(): void
}

export const fetchRoom = async (roomId: string): Promise<LivechatRoom> =>
  checkRoom((await APIClient.v1.get('rooms.info', { roomId })).room)!

export const fetchVisitor = async (visitorId: string) =>
  checkVisitor((await APIClient.v1.get('livechat/visitors.info', { visitorId })).visitor)!

/**
 * Keeps the fields of one scope. A field that states no visibility is kept, as just 'hidden'
 * excludes.
 */
export const visibleFields = (fields: CustomField[], wanted: CustomField['scope']) =>
  fields.filter(({ scope, visibility }) => scope === wanted && visibility !== 'hidden')
