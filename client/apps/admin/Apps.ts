import { onCleanup } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { APIClient, type RequestError } from '../../foundation/network/rest'
import type { EventName } from '../../foundation/network/streams'
import { appsStream } from '../engine'
import type { AppSetting } from '../records'
import { allOf, checkApi, checkApp, checkLog, checkOffer, checkSetting } from './checks'

const pathOf = (appId: string) => `apps/${encodeURIComponent(appId)}` as const

/** Most replies hold what was asked for in one field. */
const field = async <Reply, Name extends keyof Reply>(name: Name, reply: Promise<Reply>) => (await reply)[name]

const appOf = async (reply: Promise<{ app?: unknown }>) => {
  const app = checkApp(await field('app', reply))
  if (!app) throw new Error(t('App_not_readable'))
  return app
}

const noneIfMissing = (error: RequestError) => {
  if (error.xhr?.status === 404) return undefined
  throw error
}

const install = (path: `apps/${string}`, appId: string, version?: string) =>
  appOf(APIClient.post(path, { appId, marketplace: true, version }))

/** The endpoints of the apps engine. */
export const Apps = {
  getApps: () => field('apps', APIClient.get('apps')).then(allOf(checkApp)),
  getApp: (appId: string) => appOf(APIClient.get(pathOf(appId))),
  /** Returns nothing for an app that is not installed. */
  findApp: (appId: string) => Apps.getApp(appId).catch(noneIfMissing),

  getAppsFromMarketplace: () => APIClient.get('apps', { marketplace: true }).then(allOf(checkOffer)),
  getAppsOnBundle: async (bundleId: string) =>
    allOf(checkOffer)(await field('apps', APIClient.get(`apps/bundles/${encodeURIComponent(bundleId)}/apps`))),
  getAppFromMarketplace: (appId: string, version?: string) =>
    appOf(APIClient.get(pathOf(appId), { marketplace: true, version })),

  /** Returns nothing for an app that the marketplace doesn't offer. */
  getLatestAppFromMarketplace: (appId: string, appVersion: string) =>
    field('app', APIClient.get(pathOf(appId), { marketplace: true, update: true, appVersion })).then(
      checkApp,
      noneIfMissing,
    ),

  getAppSettings: (appId: string) =>
    field('settings', APIClient.get(`${pathOf(appId)}/settings`)).then(allOf(checkSetting)),
  setAppSettings: (appId: string, settings: AppSetting[]) =>
    field('updated', APIClient.post(`${pathOf(appId)}/settings`, { settings })).then(allOf(checkSetting)),
  getAppApis: (appId: string) => field('apis', APIClient.get(`${pathOf(appId)}/apis`)).then(allOf(checkApi)),
  getAppLogs: (appId: string) => field('logs', APIClient.get(`${pathOf(appId)}/logs`)).then(allOf(checkLog)),

  installApp: (appId: string, version?: string) => install('apps/', appId, version),
  updateApp: (appId: string, version?: string) => install(pathOf(appId), appId, version),

  /** Installs a package from an address or a file, in place of an installed app if one is named. */
  installPackage(source: string | File, replacedId?: string) {
    const path = replacedId ? pathOf(replacedId) : 'apps'
    if (typeof source === 'string') return appOf(APIClient.post(path, { url: source }))
    const form = new FormData()
    form.append('app', source, source.name)
    return appOf(APIClient.upload(path, form))
  },

  uninstallApp: (appId: string) => APIClient.delete(pathOf(appId)),
  setAppStatus: (appId: string, status: string) =>
    field('status', APIClient.post(`${pathOf(appId)}/status`, { status })),
}

/** Listens for as long as the screen is shown. An event names its app either by the id alone or in a record. */
export const onAppEvent = (event: EventName<'apps'>, handler: (appId: string, status?: string) => void) => {
  const listener = (about: string | { appId: string; status?: string }) =>
    typeof about === 'string' ? handler(about) : handler(about.appId, about.status)
  appsStream.on(event, listener)
  onCleanup(() => appsStream.removeListener(event, listener))
}
