/*
 * Supplies the slash commands that the client knows by itself, and registers them in
 * `slashCommands`. Some just describe a command, while others also act at once in a callback or
 * deal with the server's result. `open` and `join` share one routine that leads to a room, unless
 * the user has turned to something else in the meantime.
 */
import { lastingQuery, roomTypes } from '../../foundation/chat/roomTypes'
import { type SlashCommand, slashCommands } from '../../foundation/chat/slashCommands'
import { ChatRoom, ChatSubscription } from '../../foundation/data/collections'
import { callbacks } from '../../foundation/hooks'
import { settings } from '../../foundation/settings'
import { hasAllPermission } from '../../foundation/users/permissions'
import { autorun } from '../../platform/reactivity'
import { type RealtimeError, realtime } from '../../platform/realtime'
import { isWriting } from '../../shell/overlays/writing'
import { goToConversation } from '../conversation'
import { RoomManager } from '../RoomManager'
import type { Outgoing } from './slashCommand'

type Definition = Omit<SlashCommand, 'command'>

/** Its callback runs inside the stub of `slashCommand`: it shows the message at once, and the server sends the real one. */
const decorating = (description: string, decorate: (params: string) => string): Definition => ({
  description,
  params: 'your_message_optional',
  decorate,
  // The outgoing message is spread first, so its other fields go along and `msg` alone is
  // replaced: `/shrug who knows` is sent as `who knows` with the shrug behind it.
  callback: (_, params, message) => realtime.call('sendMessage', { ...(message as Outgoing), msg: decorate(params) }),
})

/**
 * A leading `#` limits the search to the types `c` and `p`, and `@` to `d`. Without a mark there
 * is no entry, and a room of any type may match.
 */
const typesByMark: Record<string, string[]> = { '#': ['c', 'p'], '@': ['d'] }

const open = async (params: string, { rid }: Partial<Outgoing>) => {
  // Whoever has gone on meanwhile, to another room or a text, must not be led away from it.
  const isAwaited = () => RoomManager.shownRoom() === rid && !isWriting()
  const types = typesByMark[params.trim()[0]]
  const name = params.trim().replace(/[#@]/, '')
  const subscription = ChatSubscription.findOne({ name, ...(types && { t: { $in: types } }) }, { reactive: false })
  // A room the user already has is opened without asking the server. The check is needed even
  // here, because `join` gets to this function only after its answer has come.
  if (subscription) return isAwaited() && roomTypes.openRouteLink(subscription.t, subscription, lastingQuery())
  if (types && !types.includes('d')) throw new Error('error-invalid-room')
  // Passes the check itself, not its present answer, which may change during the wait.
  await goToConversation(name, isAwaited)
}

const commands: Record<string, Definition> = {
  gimme: decorating('Slash_Gimme_Description', (text) => `༼ つ ◕_◕ ༽つ ${text}`),
  lennyface: decorating('Slash_LennyFace_Description', (text) => `${text} ( ͡° ͜ʖ ͡°)`),
  shrug: decorating('Slash_Shrug_Description', (text) => `${text} ¯\\_(ツ)_/¯`),
  tableflip: decorating('Slash_Tableflip_Description', (text) => `${text} (╯°□°）╯︵ ┻━┻`),
  unflip: decorating('Slash_TableUnflip_Description', (text) => `${text} ┬─┬ ノ( ゜-゜ノ)`),
  topic: {
    description: 'Slash_Topic_Description',
    params: 'Slash_Topic_Params',
    permission: 'edit-room',
    // The hook gets the room as the client holds it at this moment, not the topic that was typed.
    callback(_command, _params, { rid }) {
      if (hasAllPermission('edit-room', rid)) callbacks.run('roomTopicChanged', ChatRoom.findOne(rid))
    },
  },
  archive: { description: 'Archive', params: '#channel', permission: 'archive-room' },
  unarchive: { description: 'Unarchive', params: '#channel', permission: 'unarchive-room' },
  create: { description: 'Create_A_New_Channel', params: '#channel', permission: ['create-c', 'create-p'] },
  hide: { description: 'Hide_room', params: '#room' },
  invite: { description: 'Invite_user_to_join_channel', params: '@username', permission: 'add-user-to-joined-room' },
  'invite-all-to': {
    description: 'Invite_user_to_join_channel_all_to',
    params: '#room',
    permission: ['add-user-to-joined-room', 'add-user-to-any-c-room', 'add-user-to-any-p-room'],
  },
  'invite-all-from': {
    description: 'Invite_user_to_join_channel_all_from',
    params: '#room',
    permission: 'add-user-to-joined-room',
  },
  join: {
    description: 'Join_the_given_channel',
    params: '#channel',
    permission: 'view-c-room',
    result(error, _, { params, msg }) {
      if (!error) return
      // The composer shows any other error and restores the text.
      if ((error as RealtimeError).error !== 'error-user-already-in-room') throw error
      // Being a member already is no failure here, so the room is opened instead.
      return open(params, msg)
    },
  },
  kick: { description: 'Remove_someone_from_room', params: '@username', permission: 'remove-user' },
  open: {
    description: 'Opens_a_channel_group_or_direct_message',
    params: 'room_name',
    permission: ['view-c-room', 'view-d-room', 'view-joined-room', 'create-d'],
    clientOnly: true,
    callback: (_, params, message) => open(params, message),
  },
}

/** Registers the commands that are available before the server's list has loaded. */
export const registerClientCommands = () => {
  // Takes the two functions out, so that `options` holds just the description, the parameters, the
  // permission and the flag.
  for (const [name, { callback, result, ...options }] of Object.entries(commands)) {
    slashCommands.add(name, callback, options, result)
  }
  // Runs again when the setting changes, so this command comes and goes without a reload.
  autorun(() => {
    const name = 'slackbridge-import'
    if (!settings.get('SlackBridge_Enabled')) delete slashCommands.commands[name]
    else slashCommands.add(name, undefined, { description: 'Import_old_messages_from_slackbridge' })
  })
}
