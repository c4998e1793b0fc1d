/*
 * Keeps the installed apps of each server in a map by app id, and changes their status, commands
 * and log. Installing, updating and switching an app all lead through `applyStatus`, which settles
 * the status, then adds or withdraws the slash commands to match, and writes a log entry. The
 * app's own event is emitted last, when its state is complete.
 */
import { AppEvents } from '../../../client/apps/events'
import { AppStatus, isEnabledStatus } from '../../../client/apps/protocol'
import type { App, AppLog } from '../../../client/apps/records'
import type { EventName } from '../../../client/foundation/network/streams'
import { slashCommands } from '../../chat/commands'
import { perServer } from '../../core/area'
import { ServerError } from '../../core/errors'
import type { Server } from '../../core/server'
import type { Package } from './packages'

export interface InstalledApp {
  source: Package
  version: string
  status: string
  /**
   * Holds saved values only, by setting id; defaults are not copied in.
   */
  values: Map<string, unknown>
  logs: AppLog[]
}

export const installedApps = perServer(() => new Map<string, InstalledApp>())

export const requireApp = (server: Server, appId: string) => {
  const app = installedApps(server).get(appId)
  if (!app) throw new ServerError(404, `No app with the id "${appId}" is installed`)
  return app
}

/** Categories and bundles are the marketplace's to tell. */
export const recordOf = ({ source, version, status }: InstalledApp): App => {
  const { categories, bundledIn, ...info } = source.info
  // `version` comes after the spread, so Stand-up installed at 1.2.0 reports that and not the
  // package's 1.10.0.
  return { ...info, version, status }
}

export const writeLog = (app: InstalledApp, method: string, args: unknown) => {
  const now = new Date().toISOString()
  const entries = [{ severity: 'debug', timestamp: now, caller: app.source.info.name, args }]
  // Newest first; once there are 100 entries, the next one pushes out the oldest.
  app.logs = [{ _createdAt: now, method, totalTime: 1, instanceId: 'stand-in', entries }, ...app.logs].slice(0, 100)
}

const offerCommands = (server: Server, { source }: InstalledApp, event: EventName<'apps'>) => {
  for (const [name, command] of Object.entries(source.commands?.(server) ?? {})) {
    if (event === AppEvents.COMMAND_ADDED) slashCommands(server).set(name, { ...command, appId: source.info.id })
    else slashCommands(server).delete(name)
    server.emit('apps', event, name)
  }
}

const applyStatus = (server: Server, app: InstalledApp, wanted: string) => {
  const { needs } = app.source
  // `needs` is the id of a setting; while its value is unsaved or empty, the app cannot be
  // enabled.
  const isUnconfigured = isEnabledStatus(wanted) && needs && !app.values.get(needs)
  app.status = isUnconfigured ? AppStatus.INVALID_SETTINGS_DISABLED : wanted
  offerCommands(server, app, isEnabledStatus(app.status) ? AppEvents.COMMAND_ADDED : AppEvents.COMMAND_DISABLED)
  writeLog(app, 'setStatus', { status: app.status })
}

export const setStatus = (server: Server, app: InstalledApp, wanted: string) => {
  applyStatus(server, app, wanted)
  server.emit('apps', AppEvents.APP_STATUS_CHANGE, { appId: app.source.info.id, status: app.status })
}

/** Installs a package, or updates the app that has its id. */
export const install = (server: Server, source: Package, version = source.info.version) => {
  const { id } = source.info
  const before = installedApps(server).get(id)
  // The order decides: defaults, then what an earlier install left, then the new source and
  // version. An update thus keeps values and logs, but in a new object, so references to the old
  // one go stale.
  const app = { status: AppStatus.AUTO_ENABLED, values: new Map(), logs: [], ...before, source, version }
  installedApps(server).set(id, app)
  applyStatus(server, app, app.status)
  server.emit('apps', before ? AppEvents.APP_UPDATED : AppEvents.APP_ADDED, id)
  return app
}

export const uninstall = (server: Server, app: InstalledApp) => {
  installedApps(server).delete(app.source.info.id)
  // Works after the deletion because the commands are read from `app`, not from the map.
  offerCommands(server, app, AppEvents.COMMAND_REMOVED)
  server.emit('apps', AppEvents.APP_REMOVED, app.source.info.id)
}
