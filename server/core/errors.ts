/** An error that is sent to the client. Anything else that is thrown is our own bug, and is only logged. */
export class ServerError extends Error {
  readonly error: string | number
  readonly reason: string
  readonly details?: Record<string, unknown>

  /**
   * Without a reason the code stands in for it: 404 alone gives the reason '404'.
   */
  constructor(error: string | number, reason = String(error), details?: Record<string, unknown>) {
    super(`${reason} [${error}]`)
    this.error = error
    this.reason = reason
    this.details = details
  }
}

export const notAllowed = () => new ServerError('error-not-allowed', 'Not allowed')

export const actionNotAllowed = (action?: string) =>
  new ServerError('error-action-not-allowed', 'Not allowed', action ? { action } : undefined)

/**
 * Hyphens stay in the code but become spaces in the reason: 'room-name' gives
 * 'error-invalid-room-name' and 'Invalid room name'.
 */
export const invalid = (what: string, details?: Record<string, unknown>) =>
  new ServerError(`error-invalid-${what}`, `Invalid ${what.replaceAll('-', ' ')}`, details)

export const unavailable = (field: string) =>
  new ServerError('error-field-unavailable', `${field} is already in use`, { field })

export const toServerError = (error: unknown) => {
  if (error instanceof ServerError) return error
  // The cause goes only to the server's log; the client learns no more than the general 500 below.
  console.error(error)
  return new ServerError(500, 'Internal server error')
}
