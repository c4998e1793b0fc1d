import type { IconName } from '../../foundation/icons'
import { Dependency } from '../../platform/reactivity'
import type { Instance } from '../../platform/templates'
import type { MessageData } from '../../rooms/list/Messages'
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
  condition?(message: MessageData): unknown
  /** Called with the message's data as `this`. */
  action?(this: MessageData, event: Event, view: RoomView | undefined): unknown
  /** "alert" for destructive actions. */
  color?: string
}

const buttons = new Map<string, MessageActionButton>()
const changed = new Dependency()

/** The registry of actions in message menus and toolbars. */
export const MessageAction = {
  addButton(button: MessageActionButton) {
    buttons.set(button.id, { group: 'menu', ...button })
    changed.changed()
  },

  /** Returns the buttons of a group that apply to a message, in their order. Reactive. */
  getButtons(message: MessageData, group: string) {
    const { context = 'message' } = message
    changed.depend()
    return [...buttons.values()]
      .filter((button) => button.group === group && (!button.context || button.context.includes(context)))
      .filter((button) => !button.condition || button.condition(message))
      .sort((a, b) => (a.order ?? 0) - (b.order ?? 0))
  },
}

/** Runs an action on a rendered message. */
export const act = (id: string, event: Event, message: Instance) =>
  buttons.get(id)?.action?.call(message.data, event, roomViewOf(message))
