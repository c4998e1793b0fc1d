import { phoneShell } from '../../platform/host'

export interface PushPayload {
  rid?: string
  /** The address of the server that sent it. */
  host?: string
  type?: string
  name?: string
  sender?: { username?: string }
}

interface PushService {
  createChannel(done: () => void, failed: () => void, options: object): void
  Configure(options: { android: object; ios: object }): void
  /** A tap that has started the app waits for its listener. */
  addListener(event: 'startup', listener: (notification: { payload?: PushPayload }) => void): void
}

/** The phone app's plugins. It also sends "deviceready", "pause" and "resume", and the keyboard's events. */
declare module '../../platform/host' {
  interface PhoneShell {
    /** Set once "deviceready" has been sent. */
    isReady?: boolean
    device?: { platform?: string }
    keyboard?: { hideFormAccessoryBar(hide: boolean): void }
    Push?: PushService
    /** The servers that the user has added to the app. */
    servers?: {
      serverExists(host: string): boolean
      startServer(host: string, path: string, done: (error?: unknown) => void): void
    }
  }
}

export const whenDeviceReady = (task: () => void) =>
  phoneShell?.isReady ? task() : document.addEventListener('deviceready', task, { once: true })

/** In a browser, that is a new window. */
export const openInSystemBrowser = (address: string) => open(address, phoneShell ? '_system' : '_blank', 'noopener')
