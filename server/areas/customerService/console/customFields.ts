/*
 * Lets managers read, create, change and remove the definitions of extra fields for visitors and
 * chats. A field's name is its record id, and saveInfo in chatDetails.ts finds the definition by
 * that id and scope when it checks a value.
 */
import { check } from '../../../core/check'
import { ServerError } from '../../../core/errors'
import type { Server } from '../../../core/server'
import { tables } from '../tables'
import { requireRecord, saveRecord } from './records'

const permission = 'view-livechat-customfields'

export const registerCustomFields = (server: Server) => {
  const { customFields } = tables(server)

  server.rest('GET', 'livechat/custom-fields/:id', (request) => {
    request.requirePermission(permission)
    return { customField: customFields.findOne(request.params.id) }
  })

  server.method('livechat:saveCustomField', function (id, record) {
    this.requirePermission(permission)
    check(record, 'object')
    const { field, label, regexp } = record
    check(field, 'string')
    check(label, 'string')
    check(regexp, 'string')
    // Anything other than 'room' counts as 'visitor', and anything other than 'hidden' as
    // 'visible', so the record never holds an unknown word.
    const scope = record.scope === 'room' ? 'room' : 'visitor'
    const visibility = record.visibility === 'hidden' ? 'hidden' : 'visible'
    // When an existing field is edited, the submitted name is ignored: it is the id under which
    // values are stored in livechatData, and a change would detach them.
    if (id) return void saveRecord(customFields, id, { label, scope, visibility, regexp })
    // The name 'order-no' passes, but 'order no' does not, nor does an empty one.
    if (!/^[\w-]+$/.test(field)) throw new ServerError('error-invalid-custom-field-name', 'Invalid name')
    if (customFields.findOne(field)) throw new ServerError('Custom_field_name_in_use', 'The name is in use')
    customFields.insert({ _id: field, label, scope, visibility, regexp })
  })

  server.method('livechat:removeCustomField', function (id) {
    this.requirePermission(permission)
    customFields.remove(requireRecord(customFields, id)._id)
  })
}
