import { type Caller, check, ServerError } from '../caller'
import type { Server } from '../server'

export const settings = (server: Server) => {
  const { data } = server

  data.settings.onChange((action, setting) => server.notifyAll('public-settings-changed', action, setting))

  const save = (caller: Caller, id: unknown, value: unknown) => {
    check(id, 'text')
    caller.requirePermission('edit-privileged-setting')
    if (!data.settings.findOne(id)) throw new ServerError('error-invalid-setting', 'Invalid setting', { setting: id })
    data.settings.update(id, { $set: { value } })
  }

  server.method('public-settings/get', (since) => {
    if (since === undefined) return data.settings.find()
    check(since, 'date')
    return data.settings.since(since)
  })

  server.method('saveSetting', function (id, value) {
    save(this, id, value)
  })

  server.method('saveSettings', function (changes) {
    check(changes, 'list')
    for (const change of changes) {
      check(change, 'record')
      save(this, change._id, change.value)
    }
  })
}
