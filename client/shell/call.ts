import type { MethodArgs, MethodName } from '../platform/methods'
import { realtime } from '../platform/realtime'
import { handleError } from './errors'

/** Calls a server method. On failure it shows the error to the user, then rejects. */
export const call = async <Name extends MethodName>(method: Name, ...args: MethodArgs<Name>) => {
  try {
    return await realtime.call(method, ...args)
  } catch (error) {
    handleError(error)
    throw error
  }
}
