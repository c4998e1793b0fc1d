import { loginMark } from '../../foundation/data/keptWithLogin'
import type { UserRecord } from '../../foundation/data/records'
import { accounts } from '../../platform/accounts'
import { localStore } from '../../platform/storage'
import { IS_VYLO_WIDGET } from '../device'
import { getCVPAuth, type PlatformSession } from './cookies'

const key = 'vylo-form-login'

/** This login, and whose platform session goes with it. Without one, it reads as earlier clients have stored it. */
const circumstances = (platformSession = getCVPAuth()) => [loginMark(), platformSession?.id].filter(Boolean).join(' ')

/** Notes by which platform session this login was made, or else beside which one: that isn't to end it. */
export const noteLogin = (platformSession?: PlatformSession) => localStore.set(key, circumstances(platformSession))

export const noteLogins = () =>
  accounts.onToken((wasStored) => {
    if (!wasStored) noteLogin()
  })

/** Whether the platform session in this browser is no longer that of the chat's user. */
export const isSomebodyElse = ({ cvpData }: UserRecord) => {
  if (localStore.get(key) === circumstances()) return false
  const platformUser = getCVPAuth()?.id
  // Only in the widget does a chat login need a platform session, and one of its own.
  if (!IS_VYLO_WIDGET && !(platformUser && cvpData)) return false
  return !platformUser || platformUser !== cvpData?.id
}
