/*
 * Draws one thread as a panel with its rows and a composer. `threadMessages` supplies the messages
 * and their loading state, and once they have loaded a message list is built on them, which the
 * rows, the jump and the composer share. Separate effects scroll to a wanted reply, mark the
 * thread as in view while its end is being read, and close the panel when the parent is gone.
 */
import { createMemo, onCleanup, Show } from 'solid-js'
import type { MessageRecord } from '../foundation/data/records'
import { messagePreview } from '../messages/messageBody'
import { filledWith } from '../platform/markup'
import { autorun, computed, nonreactive } from '../platform/reactivity'
import { template, whenDrawn } from '../platform/templates'
import { leaveThread } from '../rooms/composer/composers'
import { MessageBox } from '../rooms/composer/MessageBox'
import { createMessageList } from '../rooms/list/messageList'
import { RoomManager } from '../rooms/RoomManager'
import { readMessage } from '../rooms/unread/readMessage'
import { LoadFailed } from '../shell/widgets/LoadFailed'
import { Loading } from '../shell/widgets/Loading'
import { Panel } from '../shell/widgets/Panel'
import { PanelHeader } from '../shell/widgets/PanelHeader'
import { ThreadRows } from './ThreadRows'
import { threadMessages } from './threadMessages'
import { leaveView, threadInView } from './unreadThreads'

interface ThreadData {
  /** These two are read once: another thread gets a panel of its own. */
  rid: string
  tmid: string
  /** The parent, for the title until the thread has loaded. */
  mainMessage?: MessageRecord
  /** The reply to scroll to. */
  jump?: string
  close(): void
}

/** A thread with a composer of its own. */
export const Thread = template('thread', {
  setup: (data: ThreadData) => {
    const thread = threadMessages(data.rid, data.tmid, () => data.mainMessage)
    // Depends on the loaded state alone. Without `nonreactive`, whatever is read while the list is
    // built could cause it to be built again, and its state would be lost.
    const list = createMemo(() =>
      thread.isLoaded()
        ? nonreactive(() => createMessageList({ messages: thread.messages, startsAtTop: true }))
        : undefined,
    )

    const jump = computed(() => data.jump)
    autorun(() => {
      // Both are read before the test, so that both are tracked. With `list() && jump()` the id
      // would go unread while the list is missing.
      const [rows, id] = [list(), jump()]
      if (rows && id) whenDrawn(() => rows.show(id))
    })

    // All three must hold: the room is the one shown, reading is enabled and the list is at its
    // end. Before the list exists, the comparison with true gives false instead of undefined.
    const isAtEndInView = computed(
      () => RoomManager.shownRoom() === data.rid && readMessage.isEnable() && list()?.isAtEnd() === true,
    )
    autorun(() => {
      if (!isAtEndInView()) return
      // The same object goes to `threadInView` and later to `leaveView`, so that this stay can be
      // told from another one in the same thread.
      const view = { tmid: data.tmid }
      const leave = () => leaveView(data.rid, view)
      threadInView.set(view)
      // Closing the page doesn't run the cleanup, so leaving is also tied to `pagehide`. The
      // cleanup covers the other cases, such as scrolling away from the end or closing the panel.
      addEventListener('pagehide', leave)
      onCleanup(() => {
        removeEventListener('pagehide', leave)
        leave()
      })
    })

    autorun(() => {
      // A missing parent means something only after loading; before that it is normal.
      if (!thread.isLoaded() || thread.parent()) return
      // Keeps whatever these calls read from becoming a reason to run this effect again.
      nonreactive(() => {
        leaveThread(data.rid, data.tmid)
        data.close()
      })
    })

    return {
      ...thread,
      list,
      title() {
        // Falls back to the message passed in, which may be missing too; the title is then
        // undefined.
        const parent = thread.parent() ?? data.mainMessage
        return parent && messagePreview(parent)
      },
    }
  },
  view: (thread, data) => (
    <Panel class="thread">
      <PanelHeader
        icon="thread"
        title={<bdi class="thread__title message-excerpt" ref={filledWith(thread.title)} />}
        onClose={data.close}
      />
      <div class="thread__content dropzone">
        <Show when={thread.list()} keyed fallback={<div class="thread__rows">{!thread.error() && <Loading />}</div>}>
          {(list) => <ThreadRows rid={data.rid} tmid={data.tmid} parent={thread.parent()} list={list} />}
        </Show>
        <Show when={thread.error()}>
          <LoadFailed error={thread.error()} onRetry={thread.retry} />
        </Show>
        <MessageBox
          rid={data.rid}
          tmid={data.tmid}
          messages={thread.messages}
          sendToBottom={() => thread.list()?.sendToBottom()}
          reveal={(id) => thread.list()?.reveal(id)}
        />
      </div>
    </Panel>
  ),
})
