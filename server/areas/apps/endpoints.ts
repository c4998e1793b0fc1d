/*
 * Answers the requests with which apps are browsed, installed, configured, switched and removed.
 * Each handler checks `manage-apps` first; those that concern a single app then look it up among
 * the offers or the installed apps, and an unknown id gives a 404. Changes go through `install`,
 * `setStatus` and `uninstall`, which also emit the events, except that the settings handler stores
 * values and emits by itself.
 */
import { AppEvents } from '../../../client/apps/events'
import { AppStatus } from '../../../client/apps/protocol'
import { check, checkArrayOf, checkOptional } from '../../core/check'
import { notAllowed, ServerError } from '../../core/errors'
import { json } from '../../core/replies'
import type { HttpRequest } from '../../core/request'
import type { Server } from '../../core/server'
import { type InstalledApp, install, installedApps, recordOf, requireApp, setStatus, uninstall } from './installed'
import { marketplace } from './marketplace'
import { letterIcon, type Package } from './packages'

const requireOffer = (appId: unknown) => {
  const offer = marketplace.find(({ info }) => info.id === appId)
  if (!offer) throw new ServerError(404, 'The marketplace does not offer this app')
  return offer
}

const listed = (offers: Package[]) => offers.map(({ info }) => ({ latest: info }))

/** The stand-in neither fetches nor unpacks a package: it makes an idle app of its file name. */
const privatePackage = (fileName: string, replacedId?: string): Package => {
  // `files/My App.zip` loses its path and ending and becomes `My App`, from which the id
  // `private-my-app` is made.
  const name = fileName.replace(/^.*\/|\.zip$/gi, '')
  const id = replacedId ?? `private-${name.toLowerCase().replace(/\W+/g, '-')}`
  const description = 'Installed from a package.'
  return { info: { id, name, version: '1.0.0', description, iconFileContent: letterIcon('P', '#6c727a') } }
}

/**
 * `value` is undefined until one has been saved; the default stays in `packageValue`.
 */
const settingsOf = ({ source, values }: InstalledApp) =>
  (source.settings ?? []).map((setting) => ({ ...setting, value: values.get(setting.id) }))

/** What administrators do with apps. */
export const registerEndpoints = (server: Server) => {
  const installFrom = (request: HttpRequest) => {
    request.requirePermission('manage-apps')
    const { appId, version, url } = request.body
    checkOptional(version, 'string')
    checkOptional(url, 'string')
    const installed = (app: InstalledApp) => json({ success: true, app: recordOf(app) })
    // Only undefined makes `install` take the offer's own version, so a null has to be turned into
    // it.
    if (request.body.marketplace) return installed(install(server, requireOffer(appId), version ?? undefined))

    if (!server.data.setting('Apps_Framework_Development_Mode')) throw notAllowed()
    const file = request.files.get('app')
    if (!file && !url?.endsWith('.zip')) throw new ServerError(400, 'The address does not lead to a package')
    // ZIP archives begin with the letters PK. This looks at uploads; of an address, only the
    // ending is tested.
    if (file && !String(file.bytes).startsWith('PK')) return json({ success: false, status: 'compiler_error' }, 400)
    // An upload's name goes before the address. The path has an id only for `/api/apps/:id`, where
    // the package takes over that id and so updates the app installed under it.
    return installed(install(server, privatePackage(file?.name ?? url!, request.params.id)))
  }
  for (const path of ['/api/apps', '/api/apps/', '/api/apps/:id']) server.route('POST', path, installFrom)

  server.route('GET', '/api/apps', (request) => {
    request.requirePermission('manage-apps')
    if (request.query.has('marketplace')) return json(listed(marketplace))
    return json({ success: true, apps: [...installedApps(server).values()].map(recordOf) })
  })

  server.rest('GET', '/api/apps/bundles/:id/apps', (request) => {
    request.requirePermission('manage-apps')
    const isInBundle = ({ info }: Package) => info.bundledIn?.some(({ bundleId }) => bundleId === request.params.id)
    return { apps: listed(marketplace.filter(isInBundle)) }
  })

  server.rest('GET', '/api/apps/:id', (request) => {
    request.requirePermission('manage-apps')
    const { params, query } = request
    if (!query.has('marketplace')) return { app: recordOf(requireApp(server, params.id)) }
    const { info } = requireOffer(params.id)
    // An offer is kept in one version, so asking for another changes the number alone.
    return { app: { ...info, version: query.get('version') ?? info.version } }
  })

  // Registers a handler below `/api/apps/:id`. `run` starts after the permission check and the
  // lookup, so it can rely on an installed app.
  const ofApp = (
    verb: 'GET' | 'POST' | 'DELETE',
    below: string,
    run: (app: InstalledApp, body: HttpRequest['body']) => object,
  ) =>
    server.rest(verb, `/api/apps/:id${below}`, (request) => {
      request.requirePermission('manage-apps')
      return run(requireApp(server, request.params.id), request.body)
    })

  ofApp('GET', '/apis', ({ source }) => ({ apis: source.apis ?? [] }))
  ofApp('GET', '/logs', ({ logs }) => ({ logs }))
  ofApp('GET', '/settings', (app) => ({ settings: Object.fromEntries(settingsOf(app).map((one) => [one.id, one])) }))

  ofApp('POST', '/settings', (app, { settings }) => {
    checkArrayOf(settings, 'object')
    for (const { id, value } of settings) app.values.set(String(id), value)
    server.emit('apps', AppEvents.APP_SETTING_UPDATED, { appId: app.source.info.id })
    // Sends back just the settings that were sent, read again after the new values are stored.
    return { updated: settingsOf(app).filter(({ id }) => settings.some((sent) => sent.id === id)) }
  })

  ofApp('POST', '/status', (app, { status }) => {
    check(status, 'string')
    if (status !== AppStatus.MANUALLY_ENABLED && status !== AppStatus.MANUALLY_DISABLED) throw notAllowed()
    setStatus(server, app, status)
    // May differ from what was asked: `setStatus` settles on INVALID_SETTINGS_DISABLED if a needed
    // setting is empty.
    return { status: app.status }
  })

  ofApp('DELETE', '', (app) => {
    uninstall(server, app)
    return {}
  })
}
