/*
 * Lists the messages with a date above each new day, a mark below the last one read, and a row for
 * those who are typing. The messages come from a memo that the rows share to look at their
 * neighbours. `keepPlace` does the scrolling: it loads older messages at the top and holds the end
 * or the reading position while the content changes size.
 */
import './messages.css'
import { createEffect, createMemo, For, on, onMount, Show } from 'solid-js'
import { loadMoreRoomMessages } from '../conversation/history'
import { isOwn, renderableMessages } from '../conversation/messages'
import { unreadAfter } from '../conversation/unread'
import { isSameDay, monthAndDay } from '../languages/times'
import { t } from '../languages/translate'
import type { Message } from '../server/records'
import { showFailure } from '../state/alerts'
import { state } from '../state/store'
import { keepPlace } from './keepPlace'
import { MessageItem, TypingItem } from './MessageItem'

/**
 * `keepPlace` calls this without waiting for the promise, so a failure has to be caught here.
 */
const loadOlder = () => loadMoreRoomMessages().catch(showFailure)

const dateText = (ts: string) => `${monthAndDay(ts)}, ${new Date(ts).getFullYear()}`.toUpperCase()

/** Senders that a trigger made up have a name and no id. */
const haveOneSender = ({ u }: Message, next?: Message) =>
  !!u && !!next?.u && (u._id ?? u.username) === (next.u._id ?? next.u.username)

export const MessageList = () => {
  const messages = createMemo(renderableMessages)
  const lastRead = createMemo(unreadAfter)
  let list!: HTMLDivElement
  let content!: HTMLOListElement
  const last = createMemo(() => messages().at(-1))
  // `list` and `content` are only assigned when the elements are made, so `keepPlace` can't run
  // any earlier.
  onMount(() => {
    // `followNews` only marks the end as the place to be; the scrolling happens when the new row
    // changes the content's size. The comparison of `ts` keeps the list still when the last
    // message goes and an older one of the visitor's own becomes the last.
    const followNews = keepPlace(list, content, loadOlder)
    // Whoever writes wants to see it.
    createEffect(
      on(last, (message, before) => message && isOwn(message) && message.ts > (before?.ts ?? '') && followNews()),
    )
  })

  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll it
    <div ref={list} class="message-list" role="log" tabIndex={0}>
      <ol ref={content}>
        <For each={messages()}>
          {(message, index) => {
            // Neighbours are functions because a row is kept when older messages come in above it,
            // and its index then changes. The first row has no previous message and so gets a
            // date; the last has no next one, so it is never compact.
            const previous = () => messages()[index() - 1]
            const next = () => messages()[index() + 1]
            return (
              <>
                <Show when={!previous() || !isSameDay(previous()!.ts, message.ts)}>
                  <li class="separator">{dateText(message.ts)}</li>
                </Show>
                <MessageItem message={message} compact={haveOneSender(message, next())} isLast={!next()} />
                <Show when={next() && message._id === lastRead()}>
                  <li class="separator separator--unread">{t('unread messages')}</li>
                </Show>
              </>
            )
          }}
        </For>
        <Show when={state.typing.length > 0}>
          <TypingItem usernames={state.typing} />
        </Show>
      </ol>
    </div>
  )
}
