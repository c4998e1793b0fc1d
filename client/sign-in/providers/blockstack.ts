/*
 * Covers the two halves of a Blockstack login, which are separated by a visit to another page. The
 * first sends the user to the authenticator, and the second turns the answer into a login on
 * return. No variables here carry over between them: the second half works from the response it is
 * given.
 */
import { LoginServices } from '../../foundation/users/loginServices'
import { accounts } from '../../platform/accounts'
import { router } from '../../platform/router'
import { leaveFor, notConfigured, showFailure } from './outside'

/**
 * Imported on demand, so the library is loaded only when somebody uses this login.
 */
const library = () => import('./blockstackLibrary')

interface Options {
  redirectURI?: string
  manifestURI?: string
  scopes?: string[]
}

export const loginWithBlockstack = async (given: Options = {}) => {
  // The given options count only as a whole. Without a `redirectURI`, the others are ignored too
  // and the stored configuration is used.
  const options: Options | undefined = given.redirectURI ? given : LoginServices.findOne({ service: 'blockstack' })
  const { redirectURI, manifestURI, scopes = ['store_write'] } = options ?? {}
  if (!redirectURI || !manifestURI) throw notConfigured()
  await leaveFor((await library()).signInAddress(redirectURI, manifestURI, scopes))
}

/** Runs on the page to which the authenticator sends the user back. */
export const finishBlockstack = async (authResponse: string | undefined) => {
  try {
    // Returning here still runs the `finally` block, so the user goes home with the login
    // unchanged.
    if (accounts.userId()) return console.log('Blockstack Auth requested when already logged in. Reloading.')
    if (!authResponse) throw new Error('Blockstack: Auth request without response param.')
    const userData = await (await library()).completeSignIn(authResponse)
    await accounts.login({ blockstack: true, authResponse, userData })
  } catch (error) {
    // Shown and not thrown again, so the caller sees no failure.
    showFailure(error)
  } finally {
    // Replaces the history entry, so that going back does not lead to this page and its used
    // answer.
    router.go('home', {}, {}, { replace: true })
  }
}
