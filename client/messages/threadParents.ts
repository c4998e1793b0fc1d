import { ChatMessage } from '../foundation/data/collections'
import { realtime } from '../platform/realtime'
import { upsertMessageBulk } from '../rooms/history/upsertMessage'

const asked = new Set<string>()
let waiting: string[] = []

const fetchParents = async () => {
  const ids = waiting
  waiting = []
  try {
    const found = await realtime.apply('getMessages', [ids], { repeatable: true })
    // The room may have been closed, or scrolled on, in the meantime.
    const wanted = found.filter(({ _id }) => ChatMessage.findOne({ tmid: _id }) && !ChatMessage.findOne(_id))
    await upsertMessageBulk({ msgs: wanted.map((parent) => ({ ...parent, _hidden: true })) })
  } catch (error) {
    console.warn(error)
  } finally {
    for (const id of ids) asked.delete(id)
  }
}

/** The message that began a thread. Reactive: where only replies are here, it is fetched, once for all of them. */
export const threadParent = (id: string) => {
  const parent = ChatMessage.findOne(id)
  if (!parent && !asked.has(id)) {
    asked.add(id)
    // A page of history is drawn in one go: its parents are fetched together.
    if (waiting.push(id) === 1) setTimeout(fetchParents)
  }
  return parent
}
