import { DEFAULT_BLOCKSTACK_HOST, UserSession } from '@stacks/auth'
import { t } from '../../foundation/language/texts'

/** Returns the address at the authenticator. The key that opens its answer stays in this browser. */
export const signInAddress = (redirectURI: string, manifestURI: string, scopes: string[]) => {
  const request = new UserSession().makeAuthRequestToken(undefined, redirectURI, manifestURI, scopes)
  return `${DEFAULT_BLOCKSTACK_HOST}?authRequest=${request}`
}

/** Verifies the answer and returns the user's data. None of it is kept: the next user must not find it. */
export const completeSignIn = async (authResponse: string) => {
  const session = new UserSession()
  try {
    // The library takes an answer of an old version without the key, so anybody's link could log the user in.
    if (!session.store.getSessionData().transitKey) throw new Error(t('Login_not_completed'))
    return await session.handlePendingSignIn(authResponse)
  } finally {
    session.signUserOut()
  }
}
