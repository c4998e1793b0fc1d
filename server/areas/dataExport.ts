/*
 * Lets users download their own messages, as JSON together with their user record or as a plain
 * HTML page. A request puts an operation into a map, a timer later writes the file and notes its
 * address, and asking again reports the progress or the finished address. Operations live in
 * memory, so they do not outlast the server.
 */
import type { UserRecord } from '../../client/foundation/data/records'
import { randomId } from '../../client/platform/random'
import { check } from '../core/check'
import { notAllowed } from '../core/errors'
import { fileReply } from '../core/replies'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('UserDataDownload', {
    UserData_EnableDownload: true,
  }),
]

/** How long an export stays in the queue, in ms. */
const processingTime = 3000

/**
 * Turns the characters that could start markup into numeric references: "a<b" becomes "a&#60;b".
 * Without it a message could add elements to the exported page.
 */
const escaped = (text: string) => text.replace(/[&<>]/g, (character) => `&#${character.charCodeAt(0)};`)

export const register = (server: Server) => {
  const { data, files } = server
  /** By user and kind of export. It has an address once it is complete. */
  const operations = new Map<string, { url?: string }>()

  const writeFile = (user: UserRecord, fullExport: boolean) => {
    const messages = data.messages.find({ 'u._id': user._id }).map(({ rid, ts, msg = '' }) => ({ rid, ts, msg }))
    const paragraphs = messages.map(({ ts, msg }) => `<p>${ts.toISOString()}: ${escaped(msg)}</p>`)
    const [name, type, text] = fullExport
      ? ['my-data.json', 'application/json', JSON.stringify({ user, messages }, null, 2)]
      : ['my-data.html', 'text/html', `<!doctype html><meta charset="utf-8">${paragraphs.join('\n')}`]
    // The random path is both the download address and the key in files, so the route below finds
    // the file by the request's path alone.
    const path = `/data-export/${randomId(43)}`
    files.set(path, { name, type, bytes: Buffer.from(text) })
    return server.url + path
  }

  server.method('requestDataDownload', function (request) {
    const user = this.requireUser()
    check(request, 'object')
    const { fullExport } = request
    check(fullExport, 'boolean')
    if (!data.setting('UserData_EnableDownload')) throw notAllowed()
    // The two kinds count separately, so a user can have one of each at the same time.
    const key = `${user._id} ${fullExport}`
    // A Map keeps the order of insertion, so this lists the unfinished exports of all users,
    // oldest first. A position in it equals the number of exports ahead.
    const queue = [...operations].filter(([, { url }]) => !url).map(([key]) => key)
    const earlier = operations.get(key)
    if (earlier?.url) return { requested: false, exportOperation: { status: 'completed' }, url: earlier.url }
    const exportOperation = { status: 'pending' }
    if (earlier) return { requested: false, exportOperation, pendingOperationsBeforeMyRequest: queue.indexOf(key) }
    operations.set(key, {})
    // Messages are collected when the timer fires, so those written during the wait are included.
    // The timer is detached with unref so that it does not keep the process running.
    setTimeout(() => {
      const url = writeFile(user, fullExport)
      operations.set(key, { url })
      if (user.emails?.[0]) server.mail(user.emails[0].address, `Your data is ready: ${url}`)
    }, processingTime).unref()
    // The queue was listed before this export was added, so its length is the number ahead: 0 if
    // nothing else waits.
    return { requested: true, exportOperation, pendingOperationsBeforeMyRequest: queue.length }
  })

  server.route('GET', '/data-export/:token', (request) => {
    const file = files.get(request.path)
    if (!file) throw notAllowed()
    return fileReply(file, request)
  })
}
