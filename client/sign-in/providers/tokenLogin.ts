import { accounts } from '../../platform/accounts'
import { router } from '../../platform/router'

let lastToken: string | undefined

/** The route runs again when this login ends another user's, and a token may work only once. */
export const finishTokenLogin = (token: string) => {
  if (token === lastToken) return
  lastToken = token
  accounts.loginFunctions.loginWithLoginToken(token).then(() => router.go('/', {}, {}, { replace: true }), console.warn)
}
