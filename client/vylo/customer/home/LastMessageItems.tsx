/*
 * Lists the latest messages of a room inside a card. They are loaded once for each room id and
 * then merged with the last message in the room's local record, so a new one shows up without
 * another request. The list has three states: undefined shows placeholders, an empty array hides
 * the whole section, and anything else is shown as rows.
 */
import { For, Index, Show } from 'solid-js'
import { MessageTypes } from '../../../foundation/chat/messageTypes'
import { checkMessage, passing } from '../../../foundation/data/checks'
import { ChatRoom } from '../../../foundation/data/collections'
import { t } from '../../../foundation/language/texts'
import { accounts } from '../../../platform/accounts'
import { realtime } from '../../../platform/realtime'
import { Avatar } from '../../../shell/look/Avatar'
import { fetched } from '../fetched'
import { Preview, timeAgo } from '../Preview'

const shownMessages = 2

const loadLastMessages = async (rid: string) => {
  // Without an end date, a clock that is behind can't hide what was just written.
  const { messages = [] } = await realtime.call('loadHistory', rid, undefined, shownMessages)
  // System messages are dropped after the server has applied the limit, so one message or none may
  // be left of the two.
  return passing(checkMessage, messages).filter((message) => !MessageTypes.isSystemMessage(message))
}

const Placeholder = () => (
  <div class="customer-row">
    <span class="customer-row__name">&nbsp;</span>
    <span class="customer-row__text customer-placeholder">&nbsp;</span>
  </div>
)

export const LastMessageItems = (props: { rid: string }) => {
  // The empty fallback makes a failed first request hide the section; without it the placeholders
  // would stay for good.
  const loaded = fetched(() => props.rid, loadLastMessages, [])
  /** An answer that comes while the card is on screen stands in the room's record. */
  const messages = () => {
    const known = loaded()
    const last = ChatRoom.findOne(props.rid, { fields: { lastMessage: 1 } })?.lastMessage
    // The first known message is taken as the newest. If the known ones are from 10:05 and 10:00,
    // a last message from 10:05 is already there and changes nothing, while one from 10:07 gives
    // 10:07 and 10:05. With no known messages the comparison is with 0, so the last one is added.
    // While the answer is outstanding, undefined is passed on to keep the placeholders.
    if (!known || !last || MessageTypes.isSystemMessage(last) || last.ts <= (known[0]?.ts ?? 0)) return known
    // A new array, because the known one belongs to the answers that fetched remembers and must
    // not be changed.
    return [last, ...known].slice(0, shownMessages)
  }

  // Compared with 0 on purpose: while loading, the length is undefined, and a plain truth test
  // would hide the placeholders too.
  return (
    <Show when={messages()?.length !== 0}>
      <div class="customer-card__rows">
        <h3 class="customer-heading">{t('YOUR_CONVERSATIONS')}</h3>
        <Show when={messages()} fallback={<Index each={Array(shownMessages)}>{() => <Placeholder />}</Index>}>
          <For each={messages()}>
            {(message) => (
              <div class="customer-row">
                <Avatar username={message.u.username} />
                <span class="customer-row__name pn-line">
                  {message.u._id === accounts.userId() ? t('You') : message.u.name || message.u.username}
                </span>
                <time>{timeAgo(message.ts)}</time>
                <span class="customer-row__text">
                  <Show when={message.msg !== message.u.username} fallback={t('No_messages_yet')}>
                    <Preview message={message} />
                  </Show>
                </span>
              </div>
            )}
          </For>
        </Show>
      </div>
    </Show>
  )
}
