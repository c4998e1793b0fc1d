/*
 * Posts, edits, deletes and reports chat messages, and tells listening clients what changed. A
 * post goes from checks of caller, room and size to a draft, which `messageReceived` handlers may
 * fill in further, and then to `postMessage`. Edits and deletions write to `data.messages`
 * directly. The change listener on that table does the telling, so the methods send no notices of
 * their own. Both also share one age check, driven by the settings declared here.
 */
import type { MessageRecord } from '../../client/foundation/data/records'
import {
  type Draft,
  parseMentions,
  parseQuotes,
  postMessage,
  recountMessages,
  requireUserMessage,
  requireWritableRoom,
} from '../chat/messages'
import type { Caller } from '../core/caller'
import { check } from '../core/check'
import { actionNotAllowed, ServerError } from '../core/errors'
import type { Server } from '../core/server'
import { type DeclaredSetting, publicSettings } from '../core/settings'

/**
 * The hideable types are paired with label keys in which dashes turn into underscores:
 * 'subscription-role-added' gets 'Message_HideType_subscription_role_added'. For the two
 * `InMinutes` settings, 0 means no time limit.
 */
export const settings = [
  publicSettings('General > Chatops', { Chatops_Username: '' }),
  publicSettings('Message', {
    Message_ErasureType: { value: 'Delete', values: ['Keep', 'Delete', 'Unlink'] },
    Hide_System_Messages: {
      value: [],
      values: [
        'uj',
        'ul',
        'ru',
        'au',
        'mute_unmute',
        'r',
        'ut',
        'wm',
        'rm',
        'subscription-role-added',
        'subscription-role-removed',
        'room_archived',
        'room_unarchived',
      ].map((type): [string, string] => [type, `Message_HideType_${type.replaceAll('-', '_')}`]),
    },
    Message_AllowConvertLongMessagesToAttachment: true,
    Message_AllowDeleting: true,
    Message_AllowDeleting_BlockDeleteInMinutes: { value: 0, enabledBy: 'Message_AllowDeleting' },
    Message_AllowEditing: true,
    Message_AllowEditing_BlockEditInMinutes: { value: 0, enabledBy: 'Message_AllowEditing' },
    Message_DateFormat: 'MMMM D, Y',
    Message_GroupingPeriod: 300,
    Message_MaxAllowedSize: 5000,
    Message_ShowFormattingTips: true,
    Message_TimeAndDateFormat: 'MMMM D, Y h:mm A',
    Message_TimeFormat: 'h:mm A',
    Store_Last_Message: true,
  }),
]

export const permissions = {
  'delete-message': ['admin', 'owner', 'moderator'],
  'delete-own-message': ['admin', 'user'],
  'edit-message': ['admin', 'owner', 'moderator'],
  'force-delete-message': ['admin'],
  'post-readonly': ['admin', 'owner', 'moderator'],
}

/**
 * Merges this event into the interface of `../core/hooks`, so that the `hooks.run` call below and
 * its handlers share one typed signature.
 */
declare module '../core/hooks' {
  interface ServerHooks {
    /** `sendMessage` takes only id, room and text. Handlers check other fields of `sent` and copy them to the draft. */
    messageReceived(draft: Draft, sent: Record<string, unknown>, caller: Caller): void
  }
}

/** The only types that a client may give its message. */
const encryptionOf = ({ t }: Record<string, unknown>): Partial<MessageRecord> => {
  // Another `t`, such as 'uj', gives an empty object and is dropped, so a client cannot post
  // something that looks like a system message. An 'e2e' message starts as 'pending' whatever
  // `e2e` value the client sent.
  if (t === 'e2e') return { t, e2e: 'pending' }
  return t === 'otr' ? { t } : {}
}

/**
 * Rounds down, so a message stays within a limit of 5 minutes until a full 6 have passed: at 5:59
 * this gives 5, and 5 > 5 is false.
 */
const minutesSince = ({ ts }: MessageRecord) => Math.floor((Date.now() - ts.getTime()) / 60_000)

export const register = (server: Server) => {
  const { data } = server

  // Counts characters as a reader sees them, so an emoji built from several code points counts
  // once. A shortcode is first replaced by a single space: "Hi :smile:" counts as 4. A text of
  // exactly the maximum passes.
  const checkSize = (text: string) => {
    const maxSize = Number(data.setting('Message_MaxAllowedSize'))
    const characters = new Intl.Segmenter().segment(text.replace(/:\w+:/g, ' '))
    if ([...characters].length > maxSize) {
      throw new ServerError('error-message-size-exceeded', 'Message size exceeds Message_MaxAllowedSize', { maxSize })
    }
  }

  const isTooOld = (message: MessageRecord, setting: DeclaredSetting) => {
    const minutes = Number(data.setting(setting))
    return minutes > 0 && minutesSince(message) > minutes
  }

  // A removal sends just the id, while other changes send the whole message. The room is looked up
  // at each change, and if it no longer exists, no listener is filtered out.
  data.messages.onChange((action, message) => {
    if (action === 'removed') return server.notifyRoom(message.rid, 'deleteMessage', { _id: message._id })
    const room = data.rooms.findOne(message.rid)
    // A user may have lost the room since they began to listen. Visitors listen without a login.
    const mayHear = (caller: Caller) => !room || !caller.userId || caller.mayRead(room)
    server.streams.emit('room-messages', message.rid, [message], mayHear)
  })

  server.method('sendMessage', function (message) {
    const user = this.requireUser()
    check(message, 'object')
    const { _id, rid, msg } = message
    check(_id, 'string')
    check(msg, 'string')
    const room = requireWritableRoom(this, rid)
    checkSize(msg)
    // The client picks the id, so a repeated one is refused before the draft is built.
    if (data.messages.findOne(_id)) throw new ServerError('error-duplicate-message', 'A message with this id exists')
    const draft: Draft = { _id, rid: room._id, msg, u: user, ...encryptionOf(message) }
    // Must run before the test for emptiness: a handler may add a location or a poll, and either
    // makes a message without text valid.
    server.hooks.run('messageReceived', draft, message, this)
    if (!draft.msg.trim() && !draft.location && !draft.poll)
      throw new ServerError('error-invalid-message', 'The message is empty')
    return postMessage(server, draft)
  })

  server.method('updateMessage', function (changed) {
    const user = this.requireUser()
    check(changed, 'object')
    const message = requireUserMessage(server, this, changed._id)
    const { msg } = changed
    check(msg, 'string')
    checkSize(msg)
    // Authors depend on the `Message_AllowEditing` setting. The 'edit-message' permission
    // overrides both authorship and that setting, but not the age limit below.
    const isOwn = message.u._id === user._id && data.setting('Message_AllowEditing')
    if (!isOwn && !this.hasPermission('edit-message', message.rid)) {
      throw actionNotAllowed('Message_editing')
    }
    if (isTooOld(message, 'Message_AllowEditing_BlockEditInMinutes')) {
      throw new ServerError('error-message-editing-blocked', 'Message editing is blocked')
    }
    // If the first attachment has a description, even an empty one, the new text replaces that
    // description and `msg` stays as it was. Otherwise the text becomes `msg`, must not be blank,
    // and has its mentions and quotes parsed again.
    const [file, ...others] = message.attachments ?? []
    const isDescribed = file?.description !== undefined
    if (!isDescribed && !msg.trim()) throw new ServerError('error-invalid-message', 'The message is empty')
    const edited = isDescribed
      ? { attachments: [{ ...file, description: msg }, ...others] }
      : {
          msg,
          ...encryptionOf(changed),
          ...parseMentions(data, msg),
          ...parseQuotes(data, { rid: message.rid, u: user, msg }),
        }
    const editedBy = { _id: user._id, username: user.username }
    data.messages.update(message._id, { $set: { ...edited, editedAt: new Date(), editedBy } })
  })

  // Serves both delete methods. 'force-delete-message' skips the setting, the ownership test and
  // the age limit. Other callers need deleting switched on, plus either their own message with
  // 'delete-own-message' or the 'delete-message' permission in the room.
  const deleteMessage = (caller: Caller, id: unknown) => {
    const user = caller.requireUser()
    const message = requireUserMessage(server, caller, id)
    const { rid } = message
    const mayDeleteOwn = message.u._id === user._id && caller.hasPermission('delete-own-message')
    if (!caller.hasPermission('force-delete-message', rid)) {
      if (!data.setting('Message_AllowDeleting') || !(mayDeleteOwn || caller.hasPermission('delete-message', rid))) {
        throw actionNotAllowed('Delete')
      }
      if (isTooOld(message, 'Message_AllowDeleting_BlockDeleteInMinutes')) {
        throw new ServerError('error-message-deleting-blocked', 'Message deleting is blocked')
      }
    }
    data.messages.remove(message._id)
    recountMessages(data, rid, 1)
  }

  server.method('deleteMessage', function (record) {
    check(record, 'object')
    deleteMessage(this, record._id)
  })

  server.method('deleteFileMessage', function (fileId) {
    check(fileId, 'string')
    // The file id merely leads to its message; the same permission and age checks then apply as
    // for a deletion by message id.
    deleteMessage(this, data.messages.findOne({ 'file._id': fileId })?._id ?? '')
  })

  /** Reports are checked, but not stored. */
  server.method('reportMessage', function (_id, reason) {
    requireUserMessage(server, this, _id)
    check(reason, 'string')
  })
}
