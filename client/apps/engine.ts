import { slashCommands } from '../foundation/chat/slashCommands'
import { addAppTexts } from '../foundation/language/texts'
import { APIClient } from '../foundation/network/rest'
import { Streamer } from '../foundation/network/streams'
import { hasAtLeastOnePermission } from '../foundation/users/permissions'
import { ReactiveVar } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { handleError } from '../shell/errors'
import { AppEvents } from './events'
import type { AppLanguages } from './records'
import { getI18nKeyForApp } from './textKeys'

export const appsStream = new Streamer('apps')

/** Whether the server runs apps. Empty until it has answered. */
export const engineState = new ReactiveVar<{ enabled?: boolean; error?: unknown }>({})

const loadAppI18nResources = (appId: string, languages: AppLanguages) => {
  for (const [language, texts] of Object.entries(languages ?? {})) {
    const entries = Object.entries(texts ?? {}).map(([key, text]) => [getI18nKeyForApp(key, appId), text])
    // The empty key gets no prefix: its text would show wherever we have none.
    addAppTexts(language, Object.fromEntries(entries.filter(([key]) => key)))
  }
}

export const loadAppTexts = () =>
  APIClient.get('apps/languages')
    .then(({ apps }) => {
      for (const { id, languages } of apps) loadAppI18nResources(id, languages)
    })
    .catch(console.warn)

/** Nothing waits for the apps' texts: what shows one is drawn again when it arrives. */
export const setEngineEnabled = (enabled: boolean) => {
  engineState.set({ enabled })
  loadAppTexts()
}

export const checkEngine = () => {
  engineState.set({})
  realtime.call('apps/is-enabled').then(setEngineEnabled, (error) => {
    engineState.set({ error })
    if (hasAtLeastOnePermission('manage-apps')) handleError(error)
  })
}

const onAppAdded = (appId: string) =>
  APIClient.get(`apps/${encodeURIComponent(appId)}/languages`)
    .then(({ languages }) => loadAppI18nResources(appId, languages))
    .catch(console.warn)

const onCommandAddedOrUpdated = (name: string) =>
  APIClient.v1.get('commands.get', { command: name }).then(({ command }) => {
    slashCommands.commands[name] = command
  }, console.warn)

const onCommandRemovedOrDisabled = (name: string) => delete slashCommands.commands[name]

/** Keeps the apps' texts and commands current until the login ends. */
export const listenStreamerEvents = () => {
  appsStream.on(AppEvents.APP_ADDED, onAppAdded)
  appsStream.on(AppEvents.COMMAND_ADDED, onCommandAddedOrUpdated)
  appsStream.on(AppEvents.COMMAND_UPDATED, onCommandAddedOrUpdated)
  appsStream.on(AppEvents.COMMAND_REMOVED, onCommandRemovedOrDisabled)
  appsStream.on(AppEvents.COMMAND_DISABLED, onCommandRemovedOrDisabled)
}
