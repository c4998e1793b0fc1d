import type { MethodArgs, MethodName } from '../platform/methods'
import { realtime } from '../platform/realtime'

/** Calls a method that changes nothing. A phone often loses its connection, so the call is repeated after a cut. */
export const read = <Name extends MethodName>(method: Name, ...args: MethodArgs<Name>) =>
  realtime.apply(method, args, { repeatable: true })
