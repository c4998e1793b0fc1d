/*
 * Sets up the apps area of the server: its settings, its stream, the endpoints clients use, and
 * the sample data. An interaction goes from the request to the installed app of that id, is
 * refused if the app is disabled and logged otherwise, and then reaches the app's own `interact`,
 * whose answer becomes the reply. Administration is left to `registerEndpoints`, and the state of
 * each app to the functions of `installed`.
 */
import { isEnabledStatus } from '../../../client/apps/protocol'
import { addMember, createRoom } from '../../chat/rooms'
import { ServerError } from '../../core/errors'
import { content } from '../../core/replies'
import type { Server } from '../../core/server'
import { privateSettings, publicSettings } from '../../core/settings'
import { ago, day } from '../../sample/time'
import { registerEndpoints } from './endpoints'
import { install, installedApps, requireApp, writeLog } from './installed'
import { lunch, postPoll } from './lunch'
import { marketplace } from './marketplace'

export const settings = [
  privateSettings('General > Apps', { Apps_Framework_enabled: true }),
  publicSettings('General > Apps', { Apps_Framework_Development_Mode: true }),
]

export const permissions = {
  'manage-apps': ['admin'],
}

export const register = (server: Server) => {
  server.stream('apps', { listen: (caller) => caller.requireUser() })
  registerEndpoints(server)

  server.method('apps/is-enabled', () => server.data.setting('Apps_Framework_enabled') === true)

  server.method('apps/go-enable', function () {
    this.requirePermission('manage-apps')
    server.data.settings.update('Apps_Framework_enabled', { $set: { value: true } })
  })

  server.rest('GET', '/api/apps/languages', () => ({
    apps: [...installedApps(server)].map(([id, { source }]) => ({ id, languages: source.languages ?? {} })),
  }))

  server.rest('GET', '/api/apps/:id/languages', ({ params }) => ({
    languages: requireApp(server, params.id).source.languages ?? {},
  }))

  server.route('GET', '/api/apps/:id/icon', ({ params }) => {
    const { iconFileContent = '' } = requireApp(server, params.id).source.info
    // The icon is cut at its commas and the second piece percent-decoded, so commas inside the SVG
    // must be encoded.
    return content('svg', decodeURIComponent(iconFileContent.split(',')[1]))
  })

  server.rest('POST', '/api/apps/ui.interaction/:id', (request) => {
    request.requireUser()
    const app = requireApp(server, request.params.id)
    if (!isEnabledStatus(app.status)) throw new ServerError('error-app-disabled', 'The app is disabled')
    writeLog(app, 'interact', request.body)
    const answer = app.source.interact?.(server, request)
    // Undefined when the app has no `interact` or gives no answer; otherwise the request's
    // `triggerId` replaces any that the app set.
    return answer && { ...answer, triggerId: request.body.triggerId }
  })
}

export const sample = (server: Server) => {
  install(server, lunch)
  // The offer is at 1.10.0, so this app is installed with a later version available.
  install(server, marketplace.find(({ info }) => info.id === 'stand-up')!, '1.2.0')

  // Both users must be in the data before this runs.
  const [dee, eve] = ['dee', 'eve'].map((username) => server.data.users.findOne({ username })!)
  const room = createRoom(server, { t: 'p', name: 'canteen', fname: 'canteen', ts: ago(9 * day) }, dee)
  addMember(server, eve, room)
  const poll = { question: 'Where shall we eat on Friday?', choices: ['Noodle bar', 'Pizzeria', 'Market hall'] }
  postPoll(server, { rid: room._id, u: dee, ts: ago(8 * day) }, poll)
}

export const hints = () => [
  'Apps               type /lunch in any room, or sign in as dee and open the group "canteen"',
]
