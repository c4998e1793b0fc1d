import { onCleanup } from 'solid-js'
import { CachedCollectionManager } from '../../foundation/data/cachedCollections'
import { latest, pager } from '../../platform/requests'
import { AppEvents } from '../events'
import type { App, AppEntry } from '../records'
import { Apps, onAppEvent } from './Apps'
import { handleAPIError } from './appActions'

export type AppRow = AppEntry & { _id: string }

interface Source {
  load(): Promise<AppEntry[]>
  /** The entry of an app that was installed or updated. Without one the list stays as it is. */
  entryOf(app: App, offer?: App): AppEntry | undefined
  /** What is left of an entry once its app is uninstalled. */
  afterRemoval?(entry: AppEntry): AppEntry
}

const toRow = (entry: AppEntry): AppRow => ({ ...entry, _id: entry.id })

/** A list of apps, loaded whole, that follows the apps stream. */
export const createAppList = (source: Source) => {
  const list = pager<AppRow>(async () => {
    const entries = await source.load().catch((error) => {
      handleAPIError(error)
      throw error
    })
    return { rows: entries.map(toRow), total: entries.length }
  })

  const replace = (appId: string, entry?: AppEntry) => {
    const others = list.rows.find({ _id: { $ne: appId } }).fetch()
    list.rows.replaceAll(entry ? [...others, toRow(entry)] : others)
  }

  const fetchEntry = async (appId: string) => {
    const app = await Apps.getApp(appId)
    return source.entryOf(app, await Apps.getLatestAppFromMarketplace(appId, app.version))
  }
  /** By app id. A late answer must not bring back an app that was removed meanwhile. */
  const refreshes = new Map<string, { drop(): void }>()

  const refresh = (appId: string) => {
    const request = latest(fetchEntry)
    refreshes.get(appId)?.drop()
    refreshes.set(appId, request)
    request.run(appId).then((entry) => entry && replace(appId, entry), handleAPIError)
  }

  onAppEvent(AppEvents.APP_ADDED, refresh)
  onAppEvent(AppEvents.APP_UPDATED, refresh)
  onAppEvent(AppEvents.APP_STATUS_CHANGE, (appId, status) => list.rows.update({ _id: appId }, { $set: { status } }))
  onAppEvent(AppEvents.APP_REMOVED, (appId) => {
    refreshes.get(appId)?.drop()
    const entry = list.rows.findOne({ _id: appId })
    replace(appId, entry && source.afterRemoval?.(entry))
  })
  onCleanup(CachedCollectionManager.onReconnect(list.reload))

  return list
}
