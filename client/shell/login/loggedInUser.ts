import { onCleanup } from 'solid-js'
import { ownUser } from '../../foundation/data/collections'
import type { Status } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { isSyncReady, syncUserdata } from '../../foundation/users/ownUser'
import { getUserPreference, prefers } from '../../foundation/users/preferences'
import { accounts } from '../../platform/accounts'
import { afterFlush, autorun, computed, session } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { retry } from '../../platform/retry'
import { router } from '../../platform/router'
import { fireGlobalEvent } from '../embedding/embedding'
import { toast } from '../overlays/toasts'
import { leaveRoomWithLogin } from './logOut'
import { UserPresence } from './userPresence'

const watchIdleTime = () => {
  const seconds = () => getUserPreference(accounts.userId(), 'idleTimeLimit') || 300
  const awayTime = computed(() => (prefers('enableAutoAway') ? seconds() * 1000 : undefined))
  // Not in the computation below: whatever that starts ends when it runs again.
  UserPresence.start()
  autorun(() => {
    if (!isSyncReady.get()) return
    UserPresence.awayTime = awayTime()
    // Without an away time, this only stops the running timer.
    UserPresence.startTimer()
  })
}

/** Loads the user's record at each login and reconnection. */
const followRecord = () => {
  const connected = computed(() => realtime.status().connected)
  let announced: Status | undefined
  autorun(async () => {
    const userId = accounts.userId()
    const isConnected = connected()
    if (!userId) return
    let wanted = true
    onCleanup(() => {
      wanted = false
    })
    const user = await retry(
      () => syncUserdata(userId),
      () => wanted,
    )
    if (!user || !wanted) return
    // The server treats a user without a connection as offline.
    if (!isConnected || user.status === announced) return
    announced = user.status
    fireGlobalEvent('status-changed', announced)
  })
}

let toldOffset: number | undefined

/** Once a login, and when this computer's own changes: against another device in another zone it would never end. */
const tellTimeZone = () => {
  const user = ownUser()
  const offset = -new Date().getTimezoneOffset() / 60
  if (user?.statusConnection !== 'online' || toldOffset === offset) return
  toldOffset = offset
  if (user.utcOffset === offset) return
  realtime.apply('userSetUtcOffset', [offset], { repeatable: true }).catch(console.warn)
}

const remindOfEmail = () => {
  const [email] = ownUser()?.emails ?? []
  if (!email || email.verified || settings.get('Accounts_EmailVerification') !== true) return
  if (session.get('Accounts_EmailVerification_Warning')) return
  session.set('Accounts_EmailVerification_Warning', true)
  toast.warning(t('You_have_not_verified_your_email'))
}

/** Keeps the logged-in user's record and presence in sync with the server. */
export const startLoggedInUser = () => {
  followRecord()
  watchIdleTime()
  leaveRoomWithLogin()
  autorun(tellTimeZone)
  addEventListener('focus', tellTimeZone)
  autorun(remindOfEmail)
  accounts.onLogout(() => {
    toldOffset = undefined
    session.delete('openedRoom')
    session.delete('Accounts_EmailVerification_Warning')
    // The page was drawn for this user, so run its route again for the next one.
    afterFlush(() => router.repeat())
  })
}
