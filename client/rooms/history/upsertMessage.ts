import { checkMessage, passing } from '../../foundation/data/checks'
import { ChatMessage } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { promises } from '../../foundation/hooks'
import type { Collection } from '../../platform/store/collection'

/**
 * Prepares a message from the server for storing, without the fields that only the client may set. Async because of
 * hooks such as decryption.
 */
const receive = async ({ temp: _, cipherText: __, ...record }: MessageRecord): Promise<MessageRecord> => {
  if (record.t === 'e2e' && !record.file) record.e2e = 'pending'
  try {
    return (await promises.run('onClientMessageReceived', record)) ?? record
  } catch (error) {
    // One bad message must not fail the whole batch.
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

/** Stores received messages in one batch, skipping any that are already stored in a newer version. */
export const storeMessages = (messages: MessageRecord[], collection: Collection<MessageRecord> = ChatMessage) => {
  for (const message of messages) {
    const held = collection.findOne(message._id, { reactive: false })
    if (!held?._updatedAt || !message._updatedAt || held._updatedAt <= message._updatedAt) {
      collection.upsert(message._id, message)
    }
  }
}

/** Prepares and stores message records from the server. */
export const upsertMessageBulk = async ({ msgs }: { msgs: MessageRecord[] }, collection?: Collection<MessageRecord>) =>
  storeMessages(await receiveMessages(msgs), collection)

export const upsertMessage = ({ msg }: { msg: MessageRecord }, collection?: Collection<MessageRecord>) =>
  upsertMessageBulk({ msgs: [msg] }, collection)
