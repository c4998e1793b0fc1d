/*
 * Draws a thread reply in compact form: time, author and a preview of the text. Unless the reply
 * is sequential, a quote of the thread's parent stands above it, with a button to follow or
 * unfollow the thread. The quote and its button read the parent through threadParent and fill in
 * once it is there. Clicks on either text go through openOnClick, which decides whether the thread
 * opens.
 */
import { Show } from 'solid-js'
import { t } from '../foundation/language/texts'
import { filledWith } from '../platform/markup'
import { computed } from '../platform/reactivity'
import { oneAtATime } from '../platform/requests'
import { call } from '../shell/call'
import { Avatar } from '../shell/look/Avatar'
import { Icon } from '../shell/look/Icon'
import { Ignored, Time } from './Marks'
import { messagePreview } from './messageBody'
import './threadReply.css'
import { openThread } from './messageClicks'
import type { MessageProps } from './messageItem'
import { threadParent } from './threadParents'

/** Links in a preview keep their own meaning, and its text can be selected. */
const openOnClick = ({ target }: { target: Element }, { data }: MessageProps) => {
  // Dragging over text also ends in a click. The selection is then not collapsed, and the thread
  // stays closed. A click on anything inside a link is left to the link.
  if (!target.closest('a') && getSelection()?.isCollapsed) openThread(target, data.msg)
}

/** A compact thread reply under a one-line quote of its parent. Clicking either opens the thread. */
export const ThreadReply = (props: MessageProps) => (
  <>
    <Time {...props} />
    <div class="message-body-wrapper">
      {!props.data.sequential && <Quote {...props} />}
      <div class="thread-replied">
        <button type="button" class="thumb user-card-message" data-username={props.data.msg.u?.username}>
          <Avatar username={props.data.msg.u?.username} />
          <span class="user" translate="no">
            {props.item.getName()}
          </span>
        </button>
        {props.item.isIgnored() && (
          <span class="marks">
            <Ignored {...props} />
          </span>
        )}
        <span
          class="thread-reply-preview"
          dir="auto"
          ref={filledWith(() => messagePreview(props.data.msg))}
          onClick={(event) => openOnClick(event, props)}
        />
      </div>
    </div>
  </>
)

const Quote = (props: MessageProps) => {
  // Needs a message with a tmid. While the parent is undefined, the quote has no text unless it
  // counts as ignored, and the follow button is not drawn.
  const parent = computed(() => threadParent(props.data.msg.tmid!))
  const isIgnored = () => props.data.subscription?.ignored?.includes(parent()?.u._id ?? '')
  // A user follows a thread when their id is among the parent's replies. Icon, label, class and
  // the method called all derive from this, so they cannot disagree.
  const isFollowing = () => parent()?.replies?.includes(props.data.u?._id ?? '') ?? false
  const label = () => t(isFollowing() ? 'Following' : 'Not_following')
  // The method is chosen when the button is clicked, not when it is drawn. Nothing is changed
  // locally: the button switches once the parent's replies do.
  const follow = oneAtATime(() =>
    call(isFollowing() ? 'unfollowMessage' : 'followMessage', { mid: props.data.msg.tmid! }),
  )
  // The button needs both a parent and a subscription to the room, and is disabled while a call
  // runs. The empty catch keeps a failed call from surfacing as an unhandled rejection.
  return (
    <q class="thread-quote">
      <button
        type="button"
        class="js-open-thread"
        aria-label={t('Threads')}
        onClick={({ currentTarget }) => openThread(currentTarget, props.data.msg)}
      >
        <Icon name="thread" />
      </button>
      <span
        class="thread-quote__message pn-line"
        ref={filledWith(() => (isIgnored() ? t('Message_Ignored') : parent() && messagePreview(parent()!)))}
        onClick={(event) => openOnClick(event, props)}
      />
      <Show when={parent() && props.data.subscription}>
        <button
          type="button"
          class={isFollowing() ? 'js-unfollow-thread' : 'js-follow-thread'}
          title={label()}
          aria-label={label()}
          disabled={follow.running()}
          onClick={() => follow.run().catch(() => {})}
        >
          <Icon name={isFollowing() ? 'bell' : 'bell-off'} />
        </button>
      </Show>
    </q>
  )
}
