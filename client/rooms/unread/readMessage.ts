import { ChatMessage, ChatSubscription } from '../../foundation/data/collections'
import { accounts } from '../../platform/accounts'
import { isComposing } from '../../platform/composing'
import { Emitter } from '../../platform/emitter'
import { nonreactive, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { menu } from '../../shell/drawer/menu'
import { RoomHistoryManager } from '../history/RoomHistoryManager'
import { shownMessages } from '../history/shownMessages'
import { RoomManager } from '../RoomManager'

const subscriptionOf = (rid: string) => ChatSubscription.findOne({ rid }, { reactive: false })

const shownRoom = () => nonreactive(RoomManager.shownRoom)

/** Decides when a room counts as read and reports it to the server. Emits the room's id afterwards. */
class ReadMessage extends Emitter {
  readonly #enabled = new ReactiveVar(document.hasFocus())

  /** Whether the user is looking at the page, and not at a drawer that lies over it. Reactive. */
  isEnable() {
    return this.#enabled.get() && !menu.isOver()
  }

  enable() {
    this.#enabled.set(document.hasFocus())
  }

  disable() {
    this.#enabled.set(false)
  }

  /** Marks the shown room as read if the user can have seen its first unread message. */
  read(rid = shownRoom()) {
    if (!nonreactive(() => this.isEnable()) || !rid || rid !== shownRoom()) return
    const subscription = subscriptionOf(rid)
    const room = nonreactive(() => RoomManager.getOpenedRoomByRid(rid))
    if (!room || (!subscription?.alert && !subscription?.unread)) return
    if (!nonreactive(room.isUnreadOutOfSight)) return this.readNow(rid)
  }

  /** Nothing is read where a drawer or a panel covers the room. */
  async readNow(rid = shownRoom()) {
    if (!rid || nonreactive(() => menu.isOver() || RoomManager.getOpenedRoomByRid(rid)?.isCovered())) return
    // Errors are ignored: the subscription reflects the outcome.
    await realtime.call('readMessages', rid).catch(() => {})
    RoomHistoryManager.getRoom(rid).read()
    this.emit(rid)
  }

  /** Marks a room's first unread message, or clears the mark if there is none. */
  refreshUnreadMark(rid: string) {
    const subscription = subscriptionOf(rid)
    const room = nonreactive(() => RoomManager.getOpenedRoomByRid(rid))
    if (!subscription || !room) return
    const { alert, unread, ls = new Date(0) } = subscription
    if (!alert && !unread) {
      room.unreadSince.set(undefined)
      room.unreadFirstId.set(undefined)
      return
    }
    room.unreadSince.set(ls)
    nonreactive(() => {
      const shown = shownMessages(rid)
      const hasRead = ChatMessage.findOne({ ...shown, ts: { $lt: ls } })
      // Older unread messages are still on the server, and the first one is among them.
      if (!hasRead && RoomHistoryManager.getRoom(rid).unreadNotLoaded.get() > 0) return
      const others = { 'u._id': { $ne: accounts.userId() } }
      const first = ChatMessage.findOne({ ...shown, ...others, ts: { $gte: ls } }, { sort: { ts: 1 } })
      if (first) room.unreadFirstId.set(first._id)
    })
  }
}

export const readMessage = new ReadMessage()

export const startReading = () => {
  const look = () => {
    readMessage.enable()
    readMessage.read()
  }
  addEventListener('focus', look)
  addEventListener('blur', () => readMessage.disable())
  // A phone may tell no more than this.
  document.addEventListener('visibilitychange', () => (document.hidden ? readMessage.disable() : look()))
  addEventListener('touchend', () => readMessage.enable())
  // An Escape that closes something is stopped on its way here, or has its default prevented.
  let pressed: KeyboardEvent | undefined
  addEventListener('keydown', (event) => {
    if (event.key === 'Escape' && !event.repeat && !isComposing(event)) pressed = event
  })
  addEventListener('keyup', (event) => {
    if (event.key !== 'Escape') return
    if (pressed && !pressed.defaultPrevented) readMessage.readNow()
    pressed = undefined
  })
}
