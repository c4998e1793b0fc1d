import { accounts } from '../../platform/accounts'
import { afterFlush } from '../../platform/reactivity'
import { Collection } from '../../platform/store/collection'
import { callbacks } from '../hooks'
import { CachedCollection } from './cachedCollections'
import { checkPermission, checkRoom, checkSubscription } from './checks'
import type {
  MessageRecord,
  PermissionRecord,
  RoleRecord,
  RoomRecord,
  SubscriptionRecord,
  UserRecord,
  UserRef,
} from './records'

/** The client's shared collections. */

/** Messages of the open rooms, threads and lists. */
export const ChatMessage = new Collection<MessageRecord>({ indexes: ['rid'] })

export const CachedChatRoom = new CachedCollection<RoomRecord>({ name: 'rooms', indexes: ['name'], check: checkRoom })
export const ChatRoom = CachedChatRoom.collection

/** The logged-in user's room memberships. */
export const CachedChatSubscription = new CachedCollection<SubscriptionRecord>({
  name: 'subscriptions',
  indexes: ['rid', 'name', 'alert', 'f'],
  check: checkSubscription,
})
export const ChatSubscription = CachedChatSubscription.collection

export const AuthzCachedCollection = new CachedCollection<PermissionRecord>({
  name: 'permissions',
  eventType: 'onLogged',
  check: checkPermission,
})
export const ChatPermissions = AuthzCachedCollection.collection

/** The logged-in user's full record, and the presence data of other users. */
export const Users = new Collection<UserRecord>({ indexes: ['username'] })

export const Roles = new Collection<RoleRecord>()

/** Who holds roles in a room: one entry for each user and room. */
export const RoomRoles = new Collection<{ _id: string; rid: string; u: UserRef; roles: string[] }>({
  indexes: ['rid'],
})

/** Who holds global roles, by user id. */
export const UserRoles = new Collection<{ _id: string; username: string; roles: string[] }>()

/** The logged-in user's own record; reactive. */
export const ownUser = (): UserRecord | undefined => Users.findOne(accounts.userId() ?? '')

/** Removes a room along with its subscription, and clears per-user data at logout. */
export const registerCollections = () => {
  for (const source of ['received', 'sync'] as const) {
    callbacks.add(`cachedCollection-${source}-subscriptions`, (subscription, action) => {
      if (action !== 'removed') return
      // The same answer may bring a new membership.
      afterFlush(() => {
        if (ChatSubscription.findOne({ rid: subscription.rid }, { reactive: false })) return
        ChatRoom.remove(subscription.rid)
        CachedChatRoom.save()
      })
    })
  }
  accounts.onLogout((userId) => {
    callbacks.run('afterLogoutCleanUp', Users.findOne(userId, { reactive: false }))
    for (const collection of [ChatMessage, Users, Roles, RoomRoles, UserRoles]) collection.replaceAll([])
  })
}
