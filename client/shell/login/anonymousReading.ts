import { CachedChatRoom, CachedChatSubscription } from '../../foundation/data/collections'
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { autorun } from '../../platform/reactivity'

/** Brings the public rooms to those who look around without a login, where the server lets them. */
export const startAnonymousReading = () => {
  autorun(() => {
    if (accounts.userId() || settings.get('Accounts_AllowAnonymousRead') !== true) return
    CachedChatSubscription.ready.set(true)
    CachedChatRoom.init()
  })
}
