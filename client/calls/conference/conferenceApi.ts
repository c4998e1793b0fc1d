import { requestURL } from '../../platform/host'
import { loadScript } from '../loadScript'

/** A conference that is embedded in the page. */
export interface Conference {
  executeCommand(command: 'displayName' | 'avatarUrl', value: unknown): void
  addEventListener(event: 'readyToClose', listener: () => void): void
  dispose(): void
}

export interface ConferenceOptions {
  roomName: string
  width: string | number
  height: string | number
  parentNode: HTMLElement
  configOverwrite: object
  interfaceConfigOverwrite: object
  noSSL: boolean
  jwt?: string | null
  onload?: () => void
}

/** The service's embedding interface. It takes its options by name or by position. */
export interface ConferenceApi {
  new (domain: string, options: ConferenceOptions): Conference
  new (
    domain: string,
    roomName: string,
    width: string | number,
    height: string | number,
    parentNode: HTMLElement,
    configOverwrite: object,
    interfaceConfigOverwrite: object,
    noSSL: boolean,
    jwt: string | null,
  ): Conference
}

declare global {
  interface Window {
    JitsiMeetExternalAPI?: ConferenceApi
  }
}

let loading: Promise<void> | undefined

/** Fetches the embedding script unless the page has it. After a failure, the next call tries again. */
export const loadConferenceApi = async () => {
  if (!window.JitsiMeetExternalAPI) {
    loading ??= loadScript(requestURL('packages/parlonet_videobridge/client/public/external_api.js')).finally(() => {
      loading = undefined
    })
    await loading
  }
  if (!window.JitsiMeetExternalAPI) throw new Error('error-service-not-loaded')
  return window.JitsiMeetExternalAPI
}

export const isConferenceEmbedded = () => document.querySelector('[id^="jitsiConference"]') !== null
