import { wantsOffTheRecord } from '../confidential'
import { type ChatMessages, emptyDraft } from './ChatMessages'
import { post, requireSecrecy, submit } from './send'

/** Sends a text that was written outside the box. If it is refused, it is in the room's box. */
export const sendFromOutside = (composer: ChatMessages, text: string, isSecret: boolean) => {
  const { rid } = composer
  const written = { ...emptyDraft, text, isSecret, isOffTheRecord: wantsOffTheRecord(rid) }
  return submit(composer, written, async (_id) => {
    requireSecrecy(written, rid)
    return post('sendMessage', { _id, rid, msg: text })
  })
}
