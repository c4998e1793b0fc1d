import { type SlashCommand, slashCommands } from '../chat/commands'
import { check } from '../core/check'
import { notAllowed, ServerError } from '../core/errors'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Message', {
    Message_AllowUnrecognizedSlashCommand: false,
  }),
]

export const register = (server: Server) => {
  const { data } = server
  const commands = slashCommands(server)

  /** A command that sends the typed text, decorated. */
  const decorating = (description: string, decorate: (params: string) => string): SlashCommand => ({
    description,
    params: 'your_message_optional',
    run: (caller, params, message) => server.call(caller, 'sendMessage', [{ ...message, msg: decorate(params) }]),
  })

  const roomNamed = (params: string) => {
    const room = data.rooms.findOne({ t: 'c', name: params.trim().replace(/^#/, '') })
    if (!room) throw new ServerError('error-invalid-room', 'Invalid room')
    return room._id
  }

  const builtIn: Record<string, SlashCommand> = {
    gimme: decorating('Slash_Gimme_Description', (text) => `༼ つ ◕_◕ ༽つ ${text}`),
    lennyface: decorating('Slash_LennyFace_Description', (text) => `${text} ( ͡° ͜ʖ ͡°)`),
    shrug: decorating('Slash_Shrug_Description', (text) => `${text} ¯\\_(ツ)_/¯`),
    tableflip: decorating('Slash_Tableflip_Description', (text) => `${text} (╯°□°）╯︵ ┻━┻`),
    unflip: decorating('Slash_TableUnflip_Description', (text) => `${text} ┬─┬ ノ( ゜-゜ノ)`),
    hide: {
      description: 'Hide_room',
      run: (caller, _params, { rid }) => server.call(caller, 'hideRoom', [rid]),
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
      run(_caller, topic, { rid }) {
        data.rooms.update(String(rid), { $set: { topic } })
      },
    },
  }
  for (const [name, command] of Object.entries(builtIn)) commands.add(name, command)

  server.rest('GET', 'commands.list', (request) => {
    request.requireUser()
    return { commands: [...commands].map(([command, { run, ...fields }]) => ({ command, ...fields })) }
  })

  server.method('slashCommand', function (call) {
    check(call, 'object')
    const { cmd, params = '', msg } = call
    check(cmd, 'string')
    check(params, 'string')
    check(msg, 'object')
    this.requireMember(msg.rid)
    const command = commands.get(cmd)
    if (!command) throw new ServerError('error-invalid-command', 'Invalid Command Provided')
    const { permission = [], run } = command
    const needed = [permission].flat()
    if (needed.length > 0 && !needed.some((name) => this.hasPermission(name, String(msg.rid)))) {
      throw notAllowed()
    }
    return run(this, params, msg, call)
  })
}
