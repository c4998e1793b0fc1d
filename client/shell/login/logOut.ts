import { roomTypes } from '../../foundation/chat/roomTypes'
import { ownUser } from '../../foundation/data/collections'
import { callbacks } from '../../foundation/hooks'
import { accounts } from '../../platform/accounts'
import { nonreactive } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { here, type Path, router } from '../../platform/router'
import { runCustomScript } from '../embedding/customScripts'
import { goHome } from '../layoutSwitch'

/** For an identity provider whose session ends with ours: returns the URL that ends it, if there is one. */
export const singleLogout: { getAddress?: () => Promise<string | undefined> | undefined } = {}

/** The handler for every logout button. */
export const logOut = async () => {
  const user = nonreactive(ownUser)
  const asking = singleLogout.getAddress?.()
  const address = asking && (await asking)
  callbacks.run('userLogsOut')
  goHome()
  await accounts.logout()
  if (user) await realtime.call('logoutCleanUp', user).catch(console.warn)
  // It may lead to another page. After a cut the next user may be here already.
  if (!nonreactive(() => accounts.userId() || accounts.loggingIn())) runCustomScript('On_Logout')
  if (address) location.replace(address)
}

/**
 * When a login ends by itself (revoked, expired, or ended in another tab), the next user must not land in the room
 * that was open. The same user is taken back to it.
 */
export const leaveRoomWithLogin = () => {
  let left: { userId: string; address: Path } | undefined
  accounts.onLogout((userId) => {
    if (!roomTypes.isRoomRoute(nonreactive(() => router.name()))) return
    left = { userId, address: here() }
    goHome(true)
  })
  accounts.onLogin((userId) => {
    if (left?.userId === userId && router.name() === 'home') router.go(left.address, {}, {}, { replace: true })
    left = undefined
  })
}
