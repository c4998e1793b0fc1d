import { ChatMessage } from '../foundation/data/collections'
import { realtime } from '../platform/realtime'
import { upsertMessageBulk } from '../rooms/history/upsertMessage'

const asked = new Set<string>()
let waiting: string[] = []

const fetchParents = async () => {
  const ids = waiting
  waiting = []
  try {
    const found = await realtime.call('getMessages', ids)
    // The room may have been closed, or scrolled on, in the meantime.
    const wanted = found.filter(({ _id }) => ChatMessage.findOne({ tmid: _id }) && !ChatMessage.findOne(_id))
    await upsertMessageBulk({ msgs: wanted.map((parent) => ({ ...parent, _hidden: true })) })
  } catch (error) {
    console.warn(error)
  } finally {
    for (const id of ids) asked.delete(id)
  }
}

/** Returns a thread's parent message. Reactive: a missing parent is fetched once for all its replies. */
export const threadParent = (id: string) => {
  const parent = ChatMessage.findOne(id)
  if (!parent && !asked.has(id)) {
    asked.add(id)
    // A page of history renders in one go, so its parents are fetched in one batch.
    if (waiting.push(id) === 1) setTimeout(fetchParents)
  }
  return parent
}
