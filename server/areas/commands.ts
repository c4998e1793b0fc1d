import { check, ServerError } from '../caller'
import type { Connection } from '../connection'
import type { Server } from '../server'

interface Command {
  params?: string
  description: string
  permission?: string | string[]
  run(caller: Connection, params: string, message: Record<string, unknown>): unknown
}

export const commands = (server: Server) => {
  const { data } = server

  /** Says the text that `decorate` makes of what was typed. */
  const saying = (description: string, decorate: (params: string) => string): Command => ({
    description,
    params: 'your_message_optional',
    run: (caller, params, message) => server.call(caller, 'sendMessage', [{ ...message, msg: decorate(params) }]),
  })

  const roomNamed = (params: string) => {
    const room = data.rooms.findOne({ t: 'c', name: params.trim().replace(/^#/, '') })
    if (!room) throw new ServerError('error-invalid-room', 'Invalid room')
    return room._id
  }

  const known: Record<string, Command> = {
    gimme: saying('Slash_Gimme_Description', (text) => `༼ つ ◕_◕ ༽つ ${text}`),
    lennyface: saying('Slash_LennyFace_Description', (text) => `${text} ( ͡° ͜ʖ ͡°)`),
    shrug: saying('Slash_Shrug_Description', (text) => `${text} ¯\\_(ツ)_/¯`),
    tableflip: saying('Slash_Tableflip_Description', (text) => `${text} (╯°□°）╯︵ ┻━┻`),
    unflip: saying('Slash_TableUnflip_Description', (text) => `${text} ┬─┬ ノ( ゜-゜ノ)`),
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

  server.rest('GET', 'commands.list', (request) => {
    request.requireUser()
    return { commands: Object.entries(known).map(([command, { run, ...told }]) => ({ command, ...told })) }
  })

  server.method('slashCommand', function (call) {
    check(call, 'record')
    const { cmd, params = '', msg } = call
    check(cmd, 'text')
    check(params, 'text')
    check(msg, 'record')
    this.requireMember(msg.rid)
    if (!Object.hasOwn(known, cmd)) throw new ServerError('error-invalid-command', 'Invalid Command Provided')
    const { permission = [], run } = known[cmd]
    const needed = [permission].flat()
    if (needed.length > 0 && !needed.some((name) => this.hasPermission(name, String(msg.rid)))) {
      throw new ServerError('error-not-allowed', 'Not allowed')
    }
    return run(this, params, msg)
  })
}
