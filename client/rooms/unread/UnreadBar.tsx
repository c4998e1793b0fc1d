/*
 * Shows how many unread messages lie above the viewport, with buttons to jump to the first and to
 * mark the room as read. The count is worked out apart from the bar, from the subscription's ls,
 * the loaded messages and the room history's number of those not loaded. The bar takes it as a
 * prop and appears only if it is positive and the opened room has an unreadSince.
 */
import { Show } from 'solid-js'
import { ChatMessage, ChatSubscription } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { Icon } from '../../shell/look/Icon'
import { countBefore, indexOf } from '../history/byTime'
import { RoomHistoryManager } from '../history/RoomHistoryManager'
import { RoomManager } from '../RoomManager'
import { readMessage } from './readMessage'

/** Counts the unread messages above the viewport. `top` is the first visible message. */
export const countUnreadAbove = (rid: string, messages: MessageRecord[], top: MessageRecord | undefined) => {
  const ls = ChatSubscription.findOne({ rid }, { fields: { ls: 1 } })?.ls
  // The added millisecond treats a message at exactly ls as read. With times 10, 20, 30 and 40, ls
  // 20 and the one at 40 on top, slice(2, 3) leaves the one at 30. Without ls or top, no loaded
  // message counts.
  const passed = ls && top ? messages.slice(countBefore(messages, ls.getTime() + 1), indexOf(messages, top)) : []
  const ofOthers = passed.filter(({ u }) => u._id !== accounts.userId())
  return RoomHistoryManager.getRoom(rid).unreadNotLoaded.get() + ofOthers.length
}

const goToFirst = (rid: string) => {
  const history = RoomHistoryManager.getRoom(rid)
  const ls = ChatSubscription.findOne({ rid })?.ls
  // The history's own first unread message wins; otherwise it is the earliest stored one later
  // than ls. If neither exists, the click does nothing.
  const first = history.firstUnread.get() ?? (ls && ChatMessage.findOne({ rid, ts: { $gt: ls } }, { sort: { ts: 1 } }))
  if (first) RoomHistoryManager.getSurroundingMessages(first, undefined, true)
}

const dayAndTime = (date: Date) => {
  const [day, time] = [DateFormat.timeAgo(date), DateFormat.formatTime(date)]
  // For today both formats give the same text, which is shown once: "12:00 AM", but "yesterday,
  // 12:00 AM".
  return day === time ? time : `${day}, ${time}`
}

/** Shows the number of unread messages above the viewport, with a link to the first. */
export const UnreadBar = (props: { rid: string; count: number }) => (
  <Show when={props.count > 0 && RoomManager.getOpenedRoomByRid(props.rid)?.unreadSince.get()}>
    {(since) => (
      // Each message raises the count, which need not be heard again.
      <div class="unread-bar" role="status" aria-relevant="additions" translate="no">
        <button type="button" class="jump-to" onClick={() => goToFirst(props.rid)}>
          <Icon name="sort-up" />
          <span class="unread-bar__long">{t('Jump_to_first_unread')}</span>
          <span class="unread-bar__short">{t('Jump')}</span>
        </button>
        <span class="unread-bar__long">{t('S_new_messages_since_s', props.count, dayAndTime(since()))}</span>
        <span class="unread-bar__short">{t('N_new_messages', props.count)}</span>
        <button type="button" class="mark-read" onClick={() => readMessage.readNow(props.rid)}>
          {t('Mark_as_read')}
        </button>
      </div>
    )}
  </Show>
)
