/** The window messages between a host page and the widget in its frame. Both sides build on this file. */

export interface Guest {
  token?: string
  name?: string
  email?: string
  department?: string
}

export interface Theme {
  color?: string
  fontColor?: string
  iconColor?: string
}

export interface PageVisit {
  change: string
  title: string
  location: { href: string }
}

/** The events that a host page can listen to, by the function with which it registers a listener. */
export const hostEvents = {
  onChatMaximized: 'chat-maximized',
  onChatMinimized: 'chat-minimized',
  onChatStarted: 'chat-started',
  onChatEnded: 'chat-ended',
  onPrechatFormSubmit: 'pre-chat-form-submit',
  onOfflineFormSubmit: 'offline-form-submit',
  onWidgetShown: 'show-widget',
  onWidgetHidden: 'hide-widget',
  onAssignAgent: 'assign-agent',
  onAgentStatusChange: 'agent-status-change',
  onQueuePositionChange: 'queue-position-change',
  onServiceOffline: 'no-agent-online',
} as const

export type HostEvent = (typeof hostEvents)[keyof typeof hostEvents]

/** What the widget can ask of its host page. */
export type WidgetRequest =
  | 'ready'
  | 'minimizeWindow'
  | 'closeWidget'
  | 'restoreWindow'
  | 'openPopout'
  | 'openWidget'
  | 'removeWidget'
  | 'callback'
  | 'showWidget'
  | 'hideWidget'

export const envelope = (fn: string, args?: unknown) => ({ src: 'parlonet', fn, args })

export type Handlers = Record<string, (...args: never[]) => unknown>

/** Runs the handler that a message names and returns its result. Any other message is ignored. */
export const dispatch = (handlers: Handlers, data?: Partial<ReturnType<typeof envelope>>) => {
  if (data?.src !== 'parlonet' || !Object.keys(handlers).includes(data.fn!)) return
  // A single argument travels without a list around it.
  const args = Array.isArray(data.args) ? data.args : data.args === undefined ? [] : [data.args]
  return handlers[data.fn!]!(...(args as never[]))
}
