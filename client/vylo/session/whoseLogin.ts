import { loginMark } from '../../foundation/data/keptWithLogin'
import type { UserRecord } from '../../foundation/data/records'
import { accounts } from '../../platform/accounts'
import { localStore } from '../../platform/storage'
import { IS_VYLO_WIDGET } from '../device'
import { getCVPAuth } from './cookies'

const key = 'vylo-form-login'

/** This login, and whose platform session the browser holds. Without one, it reads as earlier clients have stored it. */
const circumstances = () => [loginMark(), getCVPAuth()?.id].filter(Boolean).join(' ')

/** Notes each login that is made beside a platform session, since it isn't for that session to end. */
export const noteLogins = () =>
  accounts.onToken((wasStored) => {
    if (!wasStored) localStore.set(key, circumstances())
  })

/** Whether the platform session in this browser is no longer that of the chat's user. */
export const isSomebodyElse = ({ cvpData }: UserRecord) => {
  if (localStore.get(key) === circumstances()) return false
  const platformUser = getCVPAuth()?.id
  // Only in the widget does a chat login need a platform session, and one of its own.
  if (!IS_VYLO_WIDGET && !(platformUser && cvpData)) return false
  return !platformUser || platformUser !== cvpData?.id
}
