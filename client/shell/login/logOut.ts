import { roomTypes } from '../../foundation/chat/roomTypes'
import { ownUser } from '../../foundation/data/collections'
import { callbacks } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { nonreactive, until } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { here, type Path, router } from '../../platform/router'
import { sessionStore } from '../../platform/storage'
import { endingWithPage } from '../../platform/upgrades'
import { runCustomScript } from '../embedding/customScripts'
import { goHome } from '../layoutSwitch'
import { confirm } from '../overlays/confirm'

/** For an identity provider whose session ends with ours: returns the URL that ends it, if there is one. */
export const singleLogout: { getAddress?: () => Promise<string | undefined> | undefined } = {}

/**
 * What a logout would lose, beyond what ends with the page (`holdPage`). Each function returns a sentence of markup that
 * says so, or nothing.
 */
export const lostByLogout = new Set<() => string | undefined | Promise<string | undefined>>()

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

/** Asks before a logout that would lose something. */
export const mayLogOut = async () => {
  const described = [...lostByLogout].map(async (describe) => describe())
  const answers = await Promise.all(described.map((sentence) => sentence.catch(console.warn)))
  const losses = [...new Set([...answers, ...endingWithPage()])].filter(Boolean)
  if (losses.length === 0) return true
  const text = losses.join('<br>')
  return confirm({ text, html: true, confirmButtonText: t('Logout') })
}

/** The handler for logout buttons. */
export const askToLogOut = async () => {
  if (await mayLogOut()) await logOut()
}

const leftKey = 'pn-left-address'

/** Where whoever signs in next in this tab goes on. What a user has left is for him only. */
const leftAddress = () => sessionStore.parsed<{ userId?: string; path: Path }>(leftKey)
const leaveAddress = (userId?: string) => sessionStore.set(leftKey, JSON.stringify({ userId, path: here() }))

/** Whether the address leads nowhere in particular. */
const isAtStart = () => [router.path('index'), router.path('home')].includes(location.pathname as Path)

/** Call before the user signs in at another site, which can't lead him back to the link that he has followed. */
export const returnAfterLogin = () => {
  // The token of a reset is not for the browser to store.
  if (!isAtStart() && router.name() !== 'resetPassword') leaveAddress()
  else if (!leftAddress()?.userId) sessionStore.remove(leftKey)
}

/**
 * When a login ends by itself (revoked, expired, or ended in another tab), the next user must not land in the room
 * that was open. The same user is taken back to it.
 */
export const leaveRoomWithLogin = () => {
  accounts.onLogout(async (userId, isRefused) => {
    const stays = router.stays()
    const name = () => nonreactive(() => router.name())
    // A page that has just been opened may not know its route yet. It stays if that is an invitation, which is for anybody.
    if (!name()) await until(() => router.name())
    const next = nonreactive(() => accounts.userId())
    if (next === userId || !stays() || !roomTypes.isRoomRoute(name())) return
    if (!next && isRefused) leaveAddress(userId)
    goHome(true)
  })
  accounts.onLogin((userId) => {
    const left = leftAddress()
    sessionStore.remove(leftKey)
    if (left && [userId, undefined].includes(left.userId) && isAtStart())
      router.go(left.path, {}, {}, { replace: true })
  })
}
