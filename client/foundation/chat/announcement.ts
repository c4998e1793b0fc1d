import { ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { ChatRoom } from '../data/collections'

type Text = string | null | undefined

interface Announcement {
  message?: Text
  /** The hook that runs when the user clicks the announcement. */
  callback?: Text
  /** The `data-style` of the bar that shows it, for custom style sheets. */
  style?: Text
}

/** The announcement of a room, for features that write one. */
export class ParlonetAnnouncement {
  readonly room: ReactiveVar<string | undefined>
  readonly message: ReactiveVar<Text>
  readonly callback: ReactiveVar<Text>
  readonly style: ReactiveVar<Text>

  constructor({ room, message, callback, style }: Announcement & { room?: string } = {}) {
    this.room = new ReactiveVar(room)
    this.message = new ReactiveVar(message)
    this.callback = new ReactiveVar(callback)
    this.style = new ReactiveVar(style)
  }

  getMessage = () => this.message.get()
  getCallback = () => this.callback.get()
  getStyle = () => this.style.get()

  save() {
    return this.#send({ message: this.getMessage(), callback: this.getCallback(), style: this.getStyle() })
  }

  clear() {
    this.#show({})
    return this.#send({})
  }

  /** Loads the room's current announcement. Returns null for an unknown room. */
  getByRoom(rid: string) {
    const room = ChatRoom.findOne(rid)
    if (!room) return null
    this.room.set(rid)
    this.#show({ message: room.announcement, ...room.announcementDetails })
    return this
  }

  #show({ message = null, callback = null, style = null }: Announcement) {
    this.message.set(message)
    this.callback.set(callback)
    this.style.set(style)
  }

  #send(announcement: Announcement) {
    return realtime.call('saveRoomSettings', this.room.get()!, 'roomAnnouncement', announcement)
  }
}
