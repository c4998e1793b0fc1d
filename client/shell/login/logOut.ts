import { ownUser } from '../../foundation/data/collections'
import { accounts } from '../../platform/accounts'
import { nonreactive } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { router } from '../../platform/router'

/** What every button does that logs the person out. */
export const logOut = async () => {
  const user = nonreactive(ownUser)
  const told = accounts.logout()
  // Whoever comes next must not read in the address where this person was. In the frame of another site the client
  // stays what it is there.
  router.go('home', {}, { layout: router.query('layout') })
  await told
  if (user) realtime.call('logoutCleanUp', user).catch(console.warn)
}
