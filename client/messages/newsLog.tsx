import { Key } from '@solid-primitives/keyed'
import { ChatMessage, ChatSubscription } from '../foundation/data/collections'
import type { MessageRecord } from '../foundation/data/records'
import { t } from '../foundation/language/texts'
import { displayName } from '../foundation/users/people'
import { paragraph } from '../platform/checks'
import { computed } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { drawIn } from '../platform/templates'
import { shownMessages } from '../rooms/history/shownMessages'
import { RoomManager } from '../rooms/RoomManager'
import { messagePreview, wordsOf } from './messageBody'

/** After a long cut, only the last messages are worth hearing. */
const most = 10

/** What has come since the room was shown. What is still on its way hasn't been sent yet. */
const newsIn = (rid: string) => {
  const since = new Date(realtime.serverTime())
  const heard = new Set<string>()
  let news: MessageRecord[] = []
  return () => {
    // A reply is heard even where only its thread shows it.
    const { tmid: _, ...shown } = shownMessages(rid)
    const ignored = ChatSubscription.findOne({ rid }, { fields: { ignored: 1 } })?.ignored ?? []
    const isNew = { ts: { $gte: since }, temp: { $ne: true }, 'u._id': { $nin: ignored } }
    const last = ChatMessage.find({ ...shown, ...isNew }, { sort: { ts: -1 }, limit: most }).fetch()
    // After a deletion or a jump, some come back.
    news = last.filter(({ _id }) => !heard.has(_id) || news.some((line) => line._id === _id)).reverse()
    for (const { _id } of news) heard.add(_id)
    return news
  }
}

const lineOf = (message: MessageRecord) => {
  const writer = [message.alias || displayName(message.u), message.tmid && t('Thread')].filter(Boolean).join(', ')
  return `${writer}: ${paragraph(wordsOf(messagePreview(message)))}`
}

/**
 * Lets those who hear the page follow the room in view. The rows themselves are no live region: a list that opens or
 * scrolls would be read out whole.
 */
export const startNewsLog = () => {
  const news = computed(() => {
    const rid = RoomManager.shownRoom()
    return rid ? newsIn(rid) : () => []
  })
  const log = document.createElement('div')
  log.role = 'log'
  log.className = 'pn-heard'
  document.body.append(log)
  drawIn(log, () => (
    <Key each={news()()} by="_id">
      {(message) => <p>{lineOf(message())}</p>}
    </Key>
  ))
}
