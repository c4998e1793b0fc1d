/**
 * The server's methods, each with its arguments and its result. A folder adds those that it calls in its `names.ts`:
 *
 *     declare module './methods' {
 *       interface Methods {
 *         archiveRoom(rid: string): void
 *       }
 *     }
 */
export interface Methods {
  login(record: Record<string, unknown>): LoginResult
  logout(): void
  resetPassword(token: string, password: HashedPassword): LoginResult
  verifyEmail(token: string): LoginResult
  getNewToken(): LoginResult
  removeOtherTokens(): void
}

export type MethodName = keyof Methods

// Where the name could be any, as in a test's double, nothing is known of the arguments and the result.
export type MethodArgs<Name extends MethodName> = MethodName extends Name ? unknown[] : Parameters<Methods[Name]>
export type MethodResult<Name extends MethodName> = MethodName extends Name ? unknown : ReturnType<Methods[Name]>

export interface LoginResult {
  id: string
  token: string
  tokenExpires?: Date
}

interface HashedPassword {
  digest: string
  algorithm: string
}
