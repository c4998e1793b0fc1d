/*
 * Adds follow, unfollow and reply in thread to the message actions. Following and unfollowing have
 * opposite conditions, so a message offers one of the two at a time.
 */
import { ChatMessage } from '../foundation/data/collections'
import { settings } from '../foundation/settings'
import { MessageAction, type MessageActionButton } from '../messages/actions/MessageAction'
import { composerOf } from '../rooms/composer/composers'
import type { MessageData } from '../rooms/list/Messages'
import { call } from '../shell/call'

/** Only a thread's first message lists the followers. */
const isFollowing = ({ msg, thread, u }: MessageData) =>
  (thread ?? ChatMessage.findOne(msg.tmid) ?? msg).replies?.includes(u?._id ?? '')

/**
 * Returns an ordinary function and not an arrow, because the message data arrives as this. The
 * empty catch keeps a failed call from ending as an unhandled rejection.
 */
const calling = (method: 'followMessage' | 'unfollowMessage') =>
  function (this: MessageData) {
    call(method, { mid: this.msg._id }).catch(() => {})
  }

const actions: MessageActionButton[] = [
  {
    id: 'follow-message',
    icon: 'bell',
    label: 'Follow_message',
    condition: (data) => !isFollowing(data),
    action: calling('followMessage'),
  },
  {
    id: 'unfollow-message',
    icon: 'bell-off',
    label: 'Unfollow_message',
    condition: isFollowing,
    action: calling('unfollowMessage'),
  },
  {
    id: 'reply-in-thread',
    icon: 'thread',
    label: 'Reply_in_thread',
    group: 'message',
    order: 1,
    // Where the user may only read, there is no box to reply in.
    condition: ({ msg }) => composerOf({ rid: msg.rid }),
    action(_, view) {
      // Looked up again on the click, since the condition ran earlier and the composer may be gone
      // by now.
      const composer = composerOf({ rid: this.msg.rid })
      if (!composer) return
      view?.members.tabBar.closeIfCovering()
      // What is typed now would change the edited message.
      composer.clearEditing()
      composer.answer([this.msg], true)
      composer.input?.focus()
    },
  },
]

export const registerThreadActions = () => {
  for (const action of actions) {
    MessageAction.addButton({
      ...action,
      context: ['message', 'message-mobile', 'threads'],
      // Replaces the action's own condition from the spread, but still calls it once the setting
      // and the subscription are there.
      condition: (data) => settings.get('Threads_enabled') && data.subscription && action.condition?.(data),
    })
  }
}
