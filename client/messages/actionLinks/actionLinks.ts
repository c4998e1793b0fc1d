import type { MessageRecord } from '../../foundation/data/records'
import type { RoomView } from '../roomView'

type Handler = (message: MessageRecord, params: unknown, view: RoomView | undefined) => unknown

const actions = new Map<string, Handler>()

/** What the client itself does at a click on a message's action link, by the link's `method_id`. */
export const actionLinks = {
  actions,
  register: (name: string, handler: Handler) => void actions.set(name, handler),
}
