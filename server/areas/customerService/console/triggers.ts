/*
 * Lists, reads, saves and removes livechat triggers, all under one permission. Saving goes through
 * `saveRecord`, so a trigger without an `_id` is added, and one with an unknown `_id` is refused.
 */
import { check, checkArrayOf } from '../../../core/check'
import type { Server } from '../../../core/server'
import { type TriggerRecord, tables } from '../tables'
import { requireRecord, saveRecord } from './records'

const permission = 'view-livechat-triggers'

export const registerTriggers = (server: Server) => {
  const { triggers } = tables(server)

  server.rest('GET', 'livechat/triggers', (request) => {
    request.requirePermission(permission)
    return { triggers: triggers.find() }
  })

  server.rest('GET', 'livechat/triggers/:id', (request) => {
    request.requirePermission(permission)
    return { trigger: requireRecord(triggers, request.params.id) }
  })

  server.method('livechat:saveTrigger', function (trigger) {
    this.requirePermission(permission)
    check(trigger, 'object')
    // Picking the fields by name keeps anything else that the caller sent out of the table.
    const { _id, name, description, enabled, runOnce, conditions, actions } = trigger
    checkArrayOf([name, description], 'string')
    checkArrayOf([enabled, runOnce], 'boolean')
    checkArrayOf(conditions, 'object')
    checkArrayOf(actions, 'object')
    saveRecord(triggers, _id, { name, description, enabled, runOnce, conditions, actions } as unknown as TriggerRecord)
  })

  server.method('livechat:removeTrigger', function (id) {
    this.requirePermission(permission)
    // Looking the record up first turns an unknown id into an error, where a plain removal would
    // have no record to check.
    triggers.remove(requireRecord(triggers, id)._id)
  })
}
