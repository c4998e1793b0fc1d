/*
 * Runs the handler that a message's action link calls for. The caller names only the link and the
 * message; `method_id` and `params` come from the stored message, once membership of its room is
 * checked.
 */
import { actionLinkHandlers } from '../chat/actionLinks'
import { check } from '../core/check'
import { ServerError } from '../core/errors'
import type { Server } from '../core/server'

export const register = (server: Server) => {
  server.method('actionLinkHandler', function (name, id) {
    check(name, 'string')
    const message = server.data.messages.require('message', id)
    this.requireMember(message.rid)
    const { method_id = '', params } = message.actionLinks?.[name] ?? {}
    const handler = actionLinkHandlers(server).get(method_id)
    if (!handler) throw new ServerError('error-invalid-actionlink', 'Invalid action link')
    handler(this, message, params)
  })
}
