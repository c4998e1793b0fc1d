/*
 * Draws a thread as one list made of two runs of the same message component: first the parent,
 * picked out of the drawn messages by its id, then the others. Both runs read one memoised
 * context, so they share user, room, subscription and settings. The list object passed in says
 * which messages are drawn and highlighted, and is given the scrolling element.
 */
import { createMemo } from 'solid-js'
import type { MessageRecord } from '../foundation/data/records'
import { t } from '../foundation/language/texts'
import { composerFor } from '../rooms/composer/composers'
import { type MessageListData, Messages } from '../rooms/list/Messages'
import type { createMessageList } from '../rooms/list/messageList'
import { messageContext } from '../rooms/list/renderContext'

interface Props {
  rid: string
  tmid: string
  parent: MessageRecord | undefined
  list: ReturnType<typeof createMessageList>
}

/** The scrolling part of a thread: its parent, then its replies. */
export const ThreadRows = (props: Props) => {
  const context = createMemo(() => {
    const room = messageContext(props.rid)
    // Copies the context and its settings instead of changing them, so the reply button is
    // switched off for these rows only.
    return { ...room, settings: { ...room.settings, showReplyButton: false, showreply: false } }
  })

  const Rows = (own: Partial<MessageListData> & { messages: MessageRecord[] }) => (
    <Messages
      {...own}
      u={context().u}
      room={context().room}
      subscription={context().subscription}
      settings={context().settings}
      thread={props.parent}
      highlighted={props.list.highlighted()}
      editing={composerFor(props.rid, props.tmid).editing.get()}
      templatePrefix="thread-"
      hideRoles
    />
  )

  return (
    <div ref={props.list.attach} class="thread__rows">
      <ul aria-label={t('Thread')}>
        <Rows
          messages={props.list.drawn().filter(({ _id }) => _id === props.tmid)}
          customClass="thread-main"
          groupable={false}
          showDateSeparator={false}
          ignored={false}
          timeAgo
        />
        <Rows messages={props.list.drawn().filter(({ _id }) => _id !== props.tmid)} context="threads" />
      </ul>
    </div>
  )
}
