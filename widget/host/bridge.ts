import type { Agent } from '../server/records'
import { envelope, type HostEvent, type WidgetRequest } from './protocol'

/** Any site may embed the widget, so the host's origin is unknown. */
export const parentCall = (fn: WidgetRequest, args: unknown = []) => parent.postMessage(envelope(fn, args), '*')

export const hostCallback = (event: HostEvent, data?: unknown) => parentCall('callback', data ? [event, data] : event)

/** All that a host page learns about an agent. */
export const normalizeAgent = (agent?: Agent) =>
  agent && { name: agent.name, username: agent.username, status: agent.status }
