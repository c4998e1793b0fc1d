import { realtime } from '../platform/realtime'
import { handleError } from './errors'

/** Calls a server method. Why it failed has been told by the time the promise rejects. */
// biome-ignore lint/suspicious/noExplicitAny: callers know what the method answers
export const call = async <T = any>(method: string, ...args: unknown[]): Promise<T> => {
  try {
    return await realtime.call<T>(method, ...args)
  } catch (error) {
    handleError(error)
    throw error
  }
}
