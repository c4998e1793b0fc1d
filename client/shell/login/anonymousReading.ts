import { CachedChatRoom, CachedChatSubscription } from '../../foundation/data/collections'
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { autorun } from '../../platform/reactivity'

/** Loads the public rooms for anonymous visitors, if the server allows anonymous reading. */
export const startAnonymousReading = () => {
  autorun(() => {
    if (accounts.userId() || settings.get('Accounts_AllowAnonymousRead') !== true) return
    CachedChatSubscription.ready.set(true)
    CachedChatRoom.init()
  })
}
