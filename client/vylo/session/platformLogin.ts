import { loginMark } from '../../foundation/data/keptWithLogin'
import type { UserRecord } from '../../foundation/data/records'
import { accounts } from '../../platform/accounts'
import { realtime } from '../../platform/realtime'
import { localStore } from '../../platform/storage'
import { IS_VYLO_WIDGET } from '../device'
import { getCVPAuth } from './cookies'

interface Origin {
  login?: string
  /** Whose platform session the browser held as the login was made: nobody's, for most who use the form. */
  platformUser?: number
}

const key = 'vylo-login'

/** Logs in with a token that the platform has vouched for. */
export const logIn = async (token: string) => {
  const platformUser = getCVPAuth()?.id
  await accounts.loginWithToken(token)
  localStore.set(key, JSON.stringify({ login: loginMark(), platformUser } satisfies Origin))
}

/** Logs in with the platform's email address and password. */
export const logInWithForm = async (email: string, password: string) => {
  const { token } = await realtime.apply('loginToCVP', [email, password], { repeatable: true })
  await logIn(token)
}

/** Whether the platform session in this browser is no longer that of the chat's user. */
export const isSomebodyElse = ({ cvpData }: UserRecord) => {
  const platformUser = getCVPAuth()?.id
  const origin = localStore.parsed<Origin>(key)
  if (origin?.login === loginMark() && origin?.platformUser === platformUser) return false
  // Only in the widget does a chat login need a platform session, and one of its own.
  if (!IS_VYLO_WIDGET && !(platformUser && cvpData)) return false
  return !platformUser || platformUser !== cvpData?.id
}
