import { requestURL } from '../../platform/host'
import { loadScript } from '../loadScript'

/** A conference that is embedded in the page. */
export interface Conference {
  executeCommand(command: 'displayName' | 'avatarUrl', value: unknown): void
  addEventListener(event: 'readyToClose', listener: () => void): void
  dispose(): void
}

interface ConferenceOptions {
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

/** The sender of a message chooses the id of its row, which makes the row a global, too. */
const givenApi = () => (typeof window.JitsiMeetExternalAPI === 'function' ? window.JitsiMeetExternalAPI : undefined)

let loading: Promise<void> | undefined

/** Fetches the embedding script unless the page has it. After a failure, the next call tries again. */
export const loadConferenceApi = async () => {
  if (!givenApi()) {
    loading ??= loadScript(requestURL('packages/parlonet_videobridge/client/public/external_api.js')).finally(() => {
      loading = undefined
    })
    await loading
  }
  const Api = givenApi()
  if (!Api) throw new Error('error-service-not-loaded')
  return Api
}

export const isConferenceEmbedded = () => document.querySelector('[id^="jitsiConference"]:not(.message)') !== null
