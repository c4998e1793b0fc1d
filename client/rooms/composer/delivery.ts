import { ChatMessage } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { promises } from '../../foundation/hooks'
import { randomId } from '../../platform/random'
import { isPassing, realtime } from '../../platform/realtime'
import { retry } from '../../platform/retry'
import { RoomHistoryManager } from '../history/RoomHistoryManager'
import { RoomManager } from '../RoomManager'
import type { Outgoing } from './slashCommand'

const hasArrived = (id: string) => {
  const held = ChatMessage.findOne(id, { reactive: false })
  return held !== undefined && !held.temp
}

/** The server's copy of a message, if it has one. A busy server says nothing about that, so it is asked a few times. */
export const fetchMessage = (id: string) => {
  const ask = async () => {
    try {
      return await realtime.call('getSingleMessage', id)
    } catch (error) {
      if (isPassing(error)) throw error
      return undefined
    }
  }
  let tries = 0
  return retry(ask, () => tries++ < 4)
}

/** Sends a new message, retrying after a disconnect. Resolves once the server has it. */
export const postMessage = async (message: Outgoing) => {
  const { _id, rid } = message
  // A server may refuse a resent message that it has already stored.
  const wasDone = async () => hasArrived(_id) || fetchMessage(_id)
  const record = await realtime.apply('sendMessage', [message], { repeatable: true, wasDone })
  // The room's stream may have missed it.
  if (record?._id === _id && !hasArrived(_id) && RoomManager.getOpenedRoomByRid(rid)) {
    await RoomHistoryManager.getRoom(rid).receive(record)
  }
}

/** Sends a text that was written outside the composer. The hooks encrypt it where the room is encrypted. */
export const postText = async (rid: string, msg: string, fields?: Partial<MessageRecord>) =>
  postMessage({ ...(await promises.run('onClientBeforeSendMessage', { _id: randomId(), rid, msg })), ...fields })
