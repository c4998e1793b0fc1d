import type { MessageRecord } from '../../foundation/data/records'
import type { IconName } from '../../foundation/icons'
import { Dependency } from '../../platform/reactivity'
import type { Instance } from '../../platform/templates'
import type { MessageData } from '../../rooms/list/Messages'
import { getPermaLink } from '../../rooms/permaLink'
import { type RoomView, roomViewOf } from '../roomView'

export interface MessageActionButton {
  id: string
  icon: IconName
  /** A translation key. */
  label: string
  /** The list contexts that offer it. The default is all. */
  context?: string[]
  /** "message" for a button beside the message, "menu" for an entry of its menu. */
  group?: 'menu' | 'message'
  order?: number
  condition?(message: MessageData, context: string): unknown
  /** Called with the message's data as `this`. */
  action?(this: MessageData, event: Event, view: RoomView | undefined): unknown
  /** "alert" for destructive actions. */
  color?: string
}

const buttons = new Map<string, MessageActionButton>()
const changed = new Dependency()

/** The registry of actions in message menus and toolbars. Its getters are reactive. */
export const MessageAction = {
  getPermaLink,

  addButton(button: MessageActionButton) {
    if (!button?.id) return false
    buttons.set(button.id, { group: 'menu', ...button })
    changed.changed()
  },

  removeButton(id: string) {
    buttons.delete(id)
    changed.changed()
  },

  updateButton(id: string, fields: Partial<MessageActionButton>) {
    const button = buttons.get(id)
    if (button) MessageAction.addButton({ ...button, ...fields })
  },

  resetButtons() {
    buttons.clear()
    changed.changed()
  },

  getButtonById(id: string) {
    changed.depend()
    return buttons.get(id)
  },

  /** Returns a group's buttons in order. Given a message, returns only those that apply to it. */
  getButtons(message?: MessageData, context = 'message', group?: string) {
    changed.depend()
    return [...buttons.values()]
      .filter((button) => !group || button.group === group)
      .filter((button) => !message || !button.context || button.context.includes(context))
      .filter((button) => !message || !button.condition || button.condition(message, context))
      .sort((a, b) => (a.order ?? 0) - (b.order ?? 0))
  },
}

/** Runs an action on a rendered message. */
export const act = (id: string, event: Event, message: Instance) =>
  MessageAction.getButtonById(id)?.action?.call(message.data, event, roomViewOf(message))

/** A message is quoted once, however often it is chosen. */
export const addMessageToList = (list: MessageRecord[], message: MessageRecord) =>
  list.some(({ _id }) => _id === message._id) ? list : [...list, message]
