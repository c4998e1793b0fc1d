import type { MessageRecord } from '../../foundation/data/records'
import type { RoomView } from '../roomView'

type Handler = (message: MessageRecord, params: unknown, view: RoomView | undefined) => unknown

const actions = new Map<string, Handler>()

/** Client-side handlers for a message's action links, by `method_id`. */
export const actionLinks = {
  actions,
  register: (name: string, handler: Handler) => void actions.set(name, handler),
}
