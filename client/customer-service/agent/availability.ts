/*
 * Decides from the agent's own record, the permissions and a setting whether they take chats and
 * may see the queue.
 */
import { ownUser } from '../../foundation/data/collections'
import { settings } from '../../foundation/settings'
import { hasPermission } from '../../foundation/users/permissions'

/** Whether the agent takes chats now. Reactive. */
export const isAvailable = () => ownUser()?.statusLivechat === 'available'

/**
 * The permission is enough even while the agent is unavailable; without it, availability and the
 * setting are both needed.
 */
export const maySeeQueue = () =>
  hasPermission('view-livechat-queue') || (isAvailable() && settings.get('Livechat_show_queue_list_link') === true)
