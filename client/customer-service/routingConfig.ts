import { loaded } from '../platform/loaded'
import { realtime } from '../platform/realtime'
import type { RoutingConfig } from './records'

/** Asks for the routing configuration, for one screen. Every flag is off until the answer is here. */
export const routingConfig = () => {
  const config = loaded(() => realtime.call('livechat:getRoutingConfig'))
  return (): RoutingConfig => config.value() ?? {}
}
