/*
 * Renders a room's message list between two optional edge rows. The room's history says whether
 * the server has more in either direction, while the list passed in supplies the rows to draw and
 * says whether it has others before or after them. An edge row stays as long as either source has
 * more; once neither has anything earlier, the start of the conversation takes the upper row's
 * place. The edge rows only show progress or failure, and they request a page only on a retry.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { prefers } from '../../foundation/users/preferences'
import { computed } from '../../platform/reactivity'
import { Include } from '../../platform/templates'
import { LoadFailed } from '../../shell/widgets/LoadFailed'
import { Loading } from '../../shell/widgets/Loading'
import { composerFor } from '../composer/composers'
import { RoomHistoryManager } from '../history/RoomHistoryManager'
import { RoomManager } from '../RoomManager'
import { Messages } from './Messages'
import { messageContext } from './renderContext'
import type { createRoomList } from './roomList'

interface Rows {
  rid: string
  list: ReturnType<typeof createRoomList>
}

/** A room's messages, with the room's start or a loading row at either end. */
export const MessageRows = (props: Rows) => {
  const history = RoomHistoryManager.getRoom(props.rid)
  // The room must already be open when this renders, since `unreadFirstId` is read below without a
  // check.
  const opened = RoomManager.getOpenedRoomByRid(props.rid)!
  const context = computed(() => messageContext(props.rid))
  return (
    <div
      ref={props.list.attach}
      class="wrapper"
      classList={{
        'has-more-next': history.hasMoreNext.get(),
        'hide-usernames': prefers('hideUsernames'),
        'hide-avatars': prefers('hideAvatars'),
      }}
    >
      <ul>
        <Show when={history.hasMore.get() || props.list.hasEarlier()} fallback={<Start rid={props.rid} />}>
          <LoadMore rid={props.rid} load={() => RoomHistoryManager.getMore(props.rid)} />
        </Show>
        <Messages
          messages={props.list.drawn()}
          u={context().u}
          room={context().room}
          subscription={context().subscription}
          settings={context().settings}
          shouldCollapseReplies
          firstUnread={opened.unreadFirstId.get()}
          highlighted={props.list.highlighted()}
          editing={composerFor(props.rid).editing.get()}
        />
        <Show when={history.hasMoreNext.get() || props.list.hasLater()}>
          <LoadMore rid={props.rid} load={() => RoomHistoryManager.getMoreNext(props.rid)} />
        </Show>
      </ul>
    </div>
  )
}

const Start = (props: { rid: string }) => (
  <li class="start">
    <Show when={settings.get('RetentionPolicy_Enabled')}>
      <Include name="retentionNotice" data={{ rid: props.rid }} />
    </Show>
    {t('Start_of_conversation')}
  </li>
)

/**
 * Both edge rows read the same error and loading state of the room, so a failure in one direction
 * shows in both, but each retries its own. A retry clears the error first, which brings the
 * loading indicator back.
 */
const LoadMore = (props: { rid: string; load: () => void }) => {
  const history = RoomHistoryManager.getRoom(props.rid)
  return (
    <li class="load-more">
      <Show
        when={history.error.get()}
        fallback={
          <Show when={history.isLoading.get()}>
            <Loading />
          </Show>
        }
      >
        <LoadFailed error={history.error.get()} onRetry={props.load} />
      </Show>
    </li>
  )
}
