/*
 * Defines the built-in slash commands and the calls through which clients list, run and preview
 * them. Commands sit in a registry, and most of them only translate the typed text into a call of
 * an existing server method on the caller's behalf. Each use of a command first passes one shared
 * check of its arguments, the caller's membership in the room and the command's permission.
 */
import { type SlashCommand, slashCommands } from '../chat/commands'
import type { GrantedPermission } from '../core/caller'
import { check } from '../core/check'
import type { Connection } from '../core/connection'
import { invalid, notAllowed, ServerError } from '../core/errors'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Message', {
    Message_AllowUnrecognizedSlashCommand: false,
  }),
  publicSettings('SlackBridge', { SlackBridge_Enabled: false }),
]

export const register = (server: Server) => {
  const { data } = server
  const commands = slashCommands(server)

  /** A command that sends the typed text, decorated. */
  const decorating = (description: string, decorate: (params: string) => string): SlashCommand => ({
    description,
    params: 'your_message_optional',
    // Only the text is replaced; the room and other fields of the message go on as sent. Typing
    // "hi" after the shrug command sends "hi ¯\_(ツ)_/¯".
    run: (caller, params, message) => server.call(caller, 'sendMessage', [{ ...message, msg: decorate(params) }]),
  })

  // Finds a channel or private group by its typed name, with or without the leading #, so
  // "#general " and "general" give the same id. Rooms of other types are not found, and an unknown
  // name is an error.
  const roomNamed = (params: string) => {
    const room = data.rooms.findOne({ t: { $in: ['c', 'p'] }, name: params.trim().replace(/^#/, '') })
    if (!room) throw invalid('room')
    return room._id
  }

  const usernameIn = (params: string) => params.trim().replace(/^@/, '')

  // Builds a command that passes one room id to the method: the named room or, when nothing is
  // typed, the one in which the command was sent.
  const archiving = (method: string, description: string, permission: GrantedPermission): SlashCommand => ({
    description,
    params: '#channel',
    permission,
    run: (caller, params, { rid }) => server.call(caller, method, [params.trim() ? roomNamed(params) : rid]),
  })

  // Adds the members of one room to another. Those who already have a subscription to the target
  // are left out, so only newcomers are passed on. The caller must have access to the source room,
  // as its member list is read here directly.
  const inviteAll = (caller: Connection, from: unknown, rid: unknown) => {
    const isNew = (userId: string) => !data.subscriptions.findOne({ rid: String(rid), 'u._id': userId })
    const members = data.subscriptions.find({ rid: caller.requireRoom(from)._id })
    const users = members.filter(({ u }) => isNew(u._id)).map(({ u }) => u.username)
    return server.call(caller, 'addUsersToRoom', [{ rid, users }])
  }

  const builtIn: Record<string, SlashCommand> = {
    gimme: decorating('Slash_Gimme_Description', (text) => `༼ つ ◕_◕ ༽つ ${text}`),
    lennyface: decorating('Slash_LennyFace_Description', (text) => `${text} ( ͡° ͜ʖ ͡°)`),
    shrug: decorating('Slash_Shrug_Description', (text) => `${text} ¯\\_(ツ)_/¯`),
    tableflip: decorating('Slash_Tableflip_Description', (text) => `${text} (╯°□°）╯︵ ┻━┻`),
    unflip: decorating('Slash_TableUnflip_Description', (text) => `${text} ┬─┬ ノ( ゜-゜ノ)`),
    archive: archiving('archiveRoom', 'Archive', 'archive-room'),
    unarchive: archiving('unarchiveRoom', 'Unarchive', 'unarchive-room'),
    create: {
      description: 'Create_A_New_Channel',
      params: '#channel',
      permission: ['create-c', 'create-p'],
      // The typed # is dropped, so "#news" creates "news". Holding either of the two permissions
      // is enough to get this far.
      run: (caller, params) =>
        server.call(caller, 'createChannel', [params.trim().replace(/^#/, ''), [], false, {}, {}]),
    },
    invite: {
      description: 'Invite_user_to_join_channel',
      params: '@username',
      permission: 'add-user-to-joined-room',
      run: (caller, params, { rid }) => server.call(caller, 'addUsersToRoom', [{ rid, users: [usernameIn(params)] }]),
    },
    'invite-all-to': {
      description: 'Invite_user_to_join_channel_all_to',
      params: '#room',
      // The current room is the source and the named one the target; the next command swaps the
      // two.
      run: (caller, params, { rid }) => inviteAll(caller, rid, roomNamed(params)),
    },
    'invite-all-from': {
      description: 'Invite_user_to_join_channel_all_from',
      params: '#room',
      run: (caller, params, { rid }) => inviteAll(caller, roomNamed(params), rid),
    },
    kick: {
      description: 'Remove_someone_from_room',
      params: '@username',
      permission: 'remove-user',
      run: (caller, params, { rid }) =>
        server.call(caller, 'removeUserFromRoom', [{ rid, username: usernameIn(params) }]),
    },
    hide: {
      description: 'Hide_room',
      params: '#room',
      // As with archiving, an empty text means the current room.
      run: (caller, params, { rid }) => server.call(caller, 'hideRoom', [params.trim() ? roomNamed(params) : rid]),
    },
    join: {
      description: 'Join_the_given_channel',
      params: '#channel',
      permission: 'view-c-room',
      run: (caller, params) => server.call(caller, 'joinRoom', [roomNamed(params)]),
    },
    leave: {
      description: 'Leave_the_current_channel',
      run: (caller, _params, { rid }) => server.call(caller, 'leaveRoom', [rid]),
    },
    topic: {
      description: 'Slash_Topic_Description',
      params: 'Slash_Topic_Params',
      permission: 'edit-room',
      // The topic is passed on exactly as typed, without trimming, and an empty text is passed on
      // too.
      run: (caller, topic, { rid }) => server.call(caller, 'saveRoomSettings', [rid, 'roomTopic', topic]),
    },
  }
  // Adding happens at registration, but the lists below read the registry anew on each request, so
  // commands added to it later show up as well.
  for (const [name, command] of Object.entries(builtIn)) commands.add(name, command)

  // Describes the commands for clients. The functions are taken out because they can't be sent; of
  // the previews only the fact that they exist remains. The permission stays among the fields.
  const listed = () =>
    [...commands].map(([command, { run, previews, runPreview, ...fields }]) => ({
      command,
      providesPreview: previews !== undefined,
      ...fields,
    }))

  server.rest('GET', 'commands.list', (request) => {
    request.requireUser()
    return { commands: listed() }
  })

  server.rest('GET', 'commands.get', (request) => {
    request.requireUser()
    // Searches the client's form of the list, so the answer has the same fields as an entry of
    // commands.list.
    const command = listed().find(({ command }) => command === request.query.get('command'))
    if (!command) throw new ServerError('error-invalid-command', 'Invalid Command Provided')
    return { command }
  })

  /** Checks a call and the caller's right to make it. */
  const requireCommand = (caller: Connection, call: unknown) => {
    check(call, 'object')
    const { cmd, params = '', msg } = call
    check(cmd, 'string')
    check(params, 'string')
    check(msg, 'object')
    // Membership comes before the lookup, so someone outside the room gets the same refusal
    // whether or not the command exists.
    caller.requireMember(msg.rid)
    const command = commands.get(cmd)
    if (!command) throw new ServerError('error-invalid-command', 'Invalid Command Provided')
    // Brings the three forms of a permission to one list: none gives [], 'archive-room' gives
    // ['archive-room'], and ['create-c', 'create-p'] stays as it is.
    const needed = [command.permission ?? []].flat()
    // One permission of the list is enough, and it is judged in the room where the command was
    // typed. The length is tested first because some() is false for an empty list, which would
    // refuse commands that need no permission.
    if (needed.length > 0 && !needed.some((name) => caller.hasPermission(name, String(msg.rid)))) throw notAllowed()
    return { command, params, msg, call }
  }

  server.method('slashCommand', function (sent) {
    const { command, params, msg, call } = requireCommand(this, sent)
    // The command gets the message and, as a last argument, the whole call as the client sent it.
    return command.run(this, params, msg, call)
  })

  server.method('getSlashCommandPreviews', function (call) {
    const { command, params } = requireCommand(this, call)
    // A command without previews answers undefined rather than with an error.
    return command.previews?.(params)
  })

  server.method('executeSlashCommandPreview', function (call, item) {
    const { command, msg } = requireCommand(this, call)
    check(item, 'object')
    const { id, type, value } = item
    check(id, 'string')
    check(type, 'string')
    check(value, 'string')
    // The item is rebuilt from its three checked fields, so anything else the client put in it
    // stays behind. Nothing happens for a command that has no runPreview.
    command.runPreview?.(this, { id, type, value }, msg)
  })
}
