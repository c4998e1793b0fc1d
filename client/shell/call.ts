import type { MethodArgs, MethodName } from '../platform/methods'
import { realtime } from '../platform/realtime'
import { handleError } from './errors'

/** Calls a server method. Why it failed has been told by the time the promise rejects. */
export const call = async <Name extends MethodName>(method: Name, ...args: MethodArgs<Name>) => {
  try {
    return await realtime.call(method, ...args)
  } catch (error) {
    handleError(error)
    throw error
  }
}
