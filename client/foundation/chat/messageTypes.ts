import { escapeHTML } from '../../platform/markup'
import type { TemplateName } from '../../platform/templates'
import { paragraph } from '../data/checks'
import type { MessageRecord } from '../data/records'
import { t } from '../language/texts'

/** What is shown in place of the text of messages of one type. */
interface MessageType {
  /** The `t` of its messages. */
  id: string
  /** Written by the server: nobody edits or deletes it. */
  system?: boolean
  /** A translation key, and the user-written values for its placeholders, which are escaped here. */
  message?: string
  data?(message: MessageRecord): Record<string, string | undefined>
  /** Custom markup. Takes precedence over the other options. */
  render?(message: MessageRecord): string
  /** A template that is drawn in place of the text, with the message's data. */
  template?: TemplateName
}

const types = new Map<string, MessageType>()

export const MessageTypes = {
  /** A later type replaces an earlier one with the same id. */
  registerType: (type: MessageType) => types.set(type.id, type),

  getType: (message: Pick<MessageRecord, 't'> | undefined) => types.get(message?.t ?? ''),

  isSystemMessage: (message: Pick<MessageRecord, 't'> | undefined) => MessageTypes.getType(message)?.system ?? false,

  /** Returns the markup that a message's type defines. A message without such a type shows its own text. */
  markupOf(message: MessageRecord) {
    const type = MessageTypes.getType(message)
    if (type?.render) return type.render(message)
    if (!type?.message) return
    const values = Object.entries(type.data?.(message) ?? {})
    return t(
      type.message,
      Object.fromEntries(values.map(([name, value]) => [name, escapeHTML(paragraph(value) ?? '')])),
    )
  },
}

/** Each type's id and translation key, and the placeholders for the message's text and for its sender. */
const systemTypes: [id: string, message: string, subject: string, sender: string][] = [
  ['r', 'Room_name_changed', 'room_name', 'user_by'],
  ['au', 'User_added_by', 'user_added', 'user_by'],
  ['ru', 'User_removed_by', 'user_removed', 'user_by'],
  ['ul', 'User_left', '', 'user_left'],
  ['uj', 'User_joined_channel', '', 'user'],
  ['ut', 'User_joined_conversation', '', 'user'],
  ['rm', 'Message_removed', '', 'user'],
  ['user-muted', 'User_muted_by', 'user_muted', 'user_by'],
  ['user-unmuted', 'User_unmuted_by', 'user_unmuted', 'user_by'],
  ['subscription-role-added', '__username__was_set__role__by__user_by_', 'username', 'user_by'],
  ['subscription-role-removed', '__username__is_no_longer__role__defined_by__user_by_', 'username', 'user_by'],
  ['room-archived', 'This_room_has_been_archived_by__username_', '', 'username'],
  ['room-unarchived', 'This_room_has_been_unarchived_by__username_', '', 'username'],
]

export const registerMessageTypes = () => {
  for (const [id, message, subject, sender] of systemTypes) {
    const data = ({ msg, role, u }: MessageRecord) => ({ [subject]: msg, role, [sender]: u.username })
    MessageTypes.registerType({ id, system: true, message, data })
  }
  MessageTypes.registerType({ id: 'wm', system: true, render: ({ u }) => t('Welcome', escapeHTML(u.username ?? '')) })
}

/** The types of message that the keys of `MessageTypesValues` stand for. */
export const typesOfKeys = (keys: string[]) =>
  keys.flatMap((key) => (key === 'mute_unmute' ? ['user-muted', 'user-unmuted'] : key.replaceAll('_', '-')))
