import { DEFAULT_BLOCKSTACK_HOST, UserSession } from '@stacks/auth'

/** Returns the address at the authenticator. The key that opens its answer stays in this browser. */
export const signInAddress = (redirectURI: string, manifestURI: string, scopes: string[]) => {
  const request = new UserSession().makeAuthRequestToken(undefined, redirectURI, manifestURI, scopes)
  return `${DEFAULT_BLOCKSTACK_HOST}?authRequest=${request}`
}

/** Verifies the answer and returns the user's data. None of it is kept: the next user must not find it. */
export const completeSignIn = async (authResponse: string) => {
  const session = new UserSession()
  try {
    return await session.handlePendingSignIn(authResponse)
  } finally {
    session.signUserOut()
  }
}
