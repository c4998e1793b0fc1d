import { loginMark } from '../../foundation/data/keptWithLogin'
import { accounts } from '../../platform/accounts'
import { realtime } from '../../platform/realtime'
import { localStore } from '../../platform/storage'

const key = 'vylo-form-login'

/** Logs in with the platform's email address and password. Such a login has no platform cookie. */
export const logInWithForm = async (email: string, password: string) => {
  const { token } = await realtime.apply('loginToCVP', [email, password], { repeatable: true })
  await accounts.loginWithToken(token)
  localStore.set(key, loginMark() ?? '')
}

export const isFormLogin = () => localStore.get(key) === loginMark()
