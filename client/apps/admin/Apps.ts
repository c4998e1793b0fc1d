import { onCleanup } from 'solid-js'
import { APIClient, type RequestError } from '../../foundation/network/rest'
import { appsStream } from '../engine'
import type { App, AppApi, AppLog, AppSetting } from '../records'

type Params = Record<string, unknown>

const pathOf = (appId: string, below = '') => `apps/${encodeURIComponent(appId)}${below}`

/** Most replies hold what was asked for in one field. */
const field = async <T>(name: string, reply: Promise<Record<string, T>>) => (await reply)[name]

const getApp = (appId: string, params?: Params) => field<App>('app', APIClient.get(pathOf(appId), params))

const install = (path: string, appId: string, version?: string) =>
  field<App>('app', APIClient.post(path, { appId, marketplace: true, version }))

const latestOf = (offers: { latest: App }[]) => offers.map(({ latest }) => latest)

/** The endpoints of the apps engine. */
export const Apps = {
  getApps: () => field<App[]>('apps', APIClient.get('apps')),
  getApp: (appId: string) => getApp(appId),

  getAppsFromMarketplace: async () => latestOf(await APIClient.get('apps', { marketplace: true })),
  getAppsOnBundle: async (bundleId: string) =>
    latestOf(await field('apps', APIClient.get(`apps/bundles/${encodeURIComponent(bundleId)}/apps`))),
  getAppFromMarketplace: (appId: string, version?: string) => getApp(appId, { marketplace: true, version }),

  /** Returns nothing for an app that the marketplace doesn't offer. */
  getLatestAppFromMarketplace: (appId: string, appVersion: string) =>
    getApp(appId, { marketplace: true, update: true, appVersion }).catch((error: RequestError) => {
      if (error.xhr?.status === 404) return undefined
      throw error
    }),

  getAppSettings: (appId: string) =>
    field<Record<string, AppSetting>>('settings', APIClient.get(pathOf(appId, '/settings'))),
  setAppSettings: (appId: string, settings: AppSetting[]) =>
    field<AppSetting[]>('updated', APIClient.post(pathOf(appId, '/settings'), { settings })),
  getAppApis: (appId: string) => field<AppApi[]>('apis', APIClient.get(pathOf(appId, '/apis'))),
  getAppLogs: (appId: string) => field<AppLog[]>('logs', APIClient.get(pathOf(appId, '/logs'))),

  installApp: (appId: string, version?: string) => install('apps/', appId, version),
  updateApp: (appId: string, version?: string) => install(pathOf(appId), appId, version),

  /** Installs a package from an address or a file, in place of an installed app if one is named. */
  installPackage(source: string | File, replacedId?: string) {
    const path = replacedId ? pathOf(replacedId) : 'apps'
    if (typeof source === 'string') return field<App>('app', APIClient.post(path, { url: source }))
    const form = new FormData()
    form.append('app', source, source.name)
    return field<App>('app', APIClient.upload(path, form))
  },

  uninstallApp: (appId: string) => APIClient.delete(pathOf(appId)),
  setAppStatus: (appId: string, status: string) =>
    field<string>('status', APIClient.post(pathOf(appId, '/status'), { status })),
}

/** Listens for as long as the screen is shown. An event names its app either by the id alone or in a record. */
export const onAppEvent = (event: string, handler: (appId: string, status?: string) => void) => {
  const listener = (about: string | { appId: string; status?: string }) =>
    typeof about === 'string' ? handler(about) : handler(about.appId, about.status)
  appsStream.on(event, listener)
  onCleanup(() => appsStream.removeListener(event, listener))
}
