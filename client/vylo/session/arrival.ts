import { ownUser, Users } from '../../foundation/data/collections'
import type { UserRecord } from '../../foundation/data/records'
import { APIClient, type RequestError } from '../../foundation/network/rest'
import { checkOwnUser, isSyncReady } from '../../foundation/users/ownUser'
import { accounts } from '../../platform/accounts'
import { session, until } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { latest, oneAtATime } from '../../platform/requests'
import { router } from '../../platform/router'
import { drawPage } from '../../shell/document/page'
import { handleError } from '../../shell/errors'
import { gate } from '../../shell/gate'
import { chooseOrganization, currentOrganization } from '../currentRole'
import { redirect } from '../navigation'
import { PageLoader } from '../PageLoader'
import { report } from '../reporting/report'
import { getCVPAuth, type PlatformSession } from './cookies'
import { isSomebodyElse, noteLogin } from './whoseLogin'

/** When the platform's cookie was last used: what refuses the login that comes of it would refuse the next one too. */
let cookieUsedAt = 0
const hasUsedCookie = () => Date.now() - cookieUsedAt < 60_000

const arriveAgain = () => {
  if (router.name() === 'index') router.repeat()
}

export const cookieLogin = oneAtATime(async (platformSession: PlatformSession) => {
  cookieUsedAt = Date.now()
  let step = 'loginCVPUser'
  try {
    const { token } = await realtime.apply('loginCVPUser', [platformSession], { repeatable: true })
    step = 'loginWithToken'
    await accounts.loginWithToken(token)
    // Somebody else may have signed in at the platform meanwhile. If nobody is signed in there any more, this login stays.
    if (getCVPAuth()) noteLogin(platformSession)
    // The index itself checks whose login it is.
    if (router.name() === 'index') router.repeat()
    else checkWhoseLogin()
  } catch (error) {
    console.error(error)
    handleError(error)
    report(`Error in ${step}`)
    if (router.name() === 'index') redirect('home')
  }
})

/** Signs in whoever is signed in at the platform. */
const tryCookie = () => {
  const platformSession = getCVPAuth()
  if (platformSession && !hasUsedCookie() && !accounts.userId() && !accounts.loggingIn())
    cookieLogin.run(platformSession)
}

/** Without an answer, as in a tunnel or while the server restarts, the record that the browser has kept will do. */
const fetchMe = async (): Promise<UserRecord> => {
  const token = accounts.stored()?.token
  const me = await APIClient.v1.get('me').catch((error: RequestError) => {
    const status = error.xhr?.status ?? 0
    // Another tab has signed in again meanwhile.
    if (status === 401 && accounts.stored()?.token !== token) return fetchMe()
    if (status > 0 && status < 500 && status !== 429) throw error
  })
  await until(() => gate() !== 'loading')
  const own = ownUser()!
  // An event may have changed the record while the answer was on its way.
  const isOutdated = me && own._updatedAt && new Date(me._updatedAt!) < own._updatedAt
  return (!isOutdated && checkOwnUser(me)) || own
}

const giveUp = (error: RequestError) => {
  // After a stored login that has expired, this page starts again from the cookie.
  if (error.xhr?.status !== 401) cookieUsedAt = Date.now()
  if (hasUsedCookie()) redirect('home')
  accounts.refuse()
}

/** Ends the login of whoever has left the chat open, and starts again from the cookie. */
const startAgain = () => {
  console.log('User changed account, logout ...')
  cookieUsedAt = 0
  accounts.refuse()
  redirect('index')
}

/**
 * The platform has led somebody here who must not write in another's name, or who needn't sign in again to follow a link to
 * a room.
 */
const checkWhoseLogin = async () => {
  await until(() => (isSyncReady.get() || gate() === 'login') && !accounts.loggingIn())
  if (!accounts.userId()) tryCookie()
  else if (isSomebodyElse(ownUser()!)) startAgain()
}

/** Wherever the page starts. */
export const checkOnStart = () => {
  // The platform's session may outlive a login.
  accounts.onLogout((_, isRefused) => isRefused && tryCookie())
  checkWhoseLogin()
}

/**
 * Somebody may have signed in at the platform in another tab since: what he types must not go out in another's name. A
 * session that has merely expired ends nothing in the middle of the work.
 */
export const checkOnReturn = () =>
  addEventListener('focus', () => {
    if (isSyncReady.get() && getCVPAuth() && isSomebodyElse(ownUser()!)) startAgain()
  })

const land = (me: UserRecord) => {
  if (isSomebodyElse(me)) return startAgain()
  const { cvpData, defaultRoom } = me
  if (cvpData) {
    Users.update(me._id, { $set: { cvpData } })
    chooseOrganization((cvpData.roles?.length === 1 ? cvpData.roles[0].organization : currentOrganization())?.id)
    if (session.equals('customer', 'customer')) return redirect('customer')
    if (!currentOrganization()) return redirect('organization')
  }
  // By its path, since the routes of organisation rooms may be still to load.
  const [route, name] = defaultRoom?.split('/') ?? []
  redirect(name ? `/${route}/${encodeURIComponent(name)}` : 'home')
}

/** Turns the platform's cookie into a login, and leads the user to where they begin. */
export const arrive = () => {
  drawPage(PageLoader.templateName)
  // The page's address may have brought a login of its own.
  if (accounts.loggingIn()) return void until(() => !accounts.loggingIn()).then(arriveAgain)
  if (accounts.userId()) return void latest(fetchMe).run().then(land, giveUp)
  tryCookie()
  if (!cookieLogin.running()) redirect('home')
}
