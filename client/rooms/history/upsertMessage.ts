import { checkMessage, passing } from '../../foundation/data/checks'
import { ChatMessage } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { promises } from '../../foundation/hooks'
import type { Collection } from '../../platform/store/collection'

/** What only the client writes, or trusts as finished markup: a received record must not bring it along. */
const ownFields = [
  'temp',
  'cipherText',
  'ignored',
  'threadMsg',
  'html',
  'tokens',
  '_overrideTemplate',
  'actionContext',
  'customClass',
]

/** Makes a message that came from the server ready to be stored. Decryption, for one, takes its time here. */
const receive = async (message: MessageRecord) => {
  const record = Object.fromEntries(
    Object.entries(message).filter(([field]) => !ownFields.includes(field)),
  ) as typeof message
  if (record.t === 'e2e' && !record.file) record.e2e = 'pending'
  try {
    return (await promises.run('onClientMessageReceived', record)) ?? record
  } catch (error) {
    // One message that can't be read must not take the others with it.
    console.error(error)
    return record
  }
}

export const receiveMessages = (messages: MessageRecord[]) =>
  Promise.all(
    passing(checkMessage, messages)
      .filter(({ t }) => t !== 'command')
      .map(receive),
  )

/** Stores received messages in one step, unless a newer version is here already. */
export const storeMessages = (messages: MessageRecord[], collection: Collection<MessageRecord> = ChatMessage) => {
  for (const message of messages) {
    const held = collection.findOne(message._id, { reactive: false })
    if (!held?._updatedAt || !message._updatedAt || held._updatedAt <= message._updatedAt) {
      collection.upsert(message._id, message)
    }
  }
}

/** The way of every message record from the server into a collection. */
export const upsertMessageBulk = async ({ msgs }: { msgs: MessageRecord[] }, collection?: Collection<MessageRecord>) =>
  storeMessages(await receiveMessages(msgs), collection)

export const upsertMessage = ({ msg }: { msg: MessageRecord }, collection?: Collection<MessageRecord>) =>
  upsertMessageBulk({ msgs: [msg] }, collection)
