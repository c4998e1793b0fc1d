import { passing, record } from '../../platform/checks'
import { Dependency, ReactiveVar, until } from '../../platform/reactivity'
import { RealtimeError, realtime } from '../../platform/realtime'
import { mirror } from '../data/mirror'
import type { MessageRecord } from '../data/records'
import { APIClient } from '../network/rest'
import type { Permission } from '../users/permissions'

type Message = Pick<MessageRecord, 'rid'> & Partial<MessageRecord>

export interface PreviewItem {
  id: string
  type: string
  value: string
}

export interface Previews {
  /** The key of the list's title. */
  i18nTitle?: string
  items: PreviewItem[]
}

type Callback = (command: string, params: string, message: Message, triggerId?: string) => unknown
type Result = (error: unknown, result: unknown, call: { cmd: string; params: string; msg: Message }) => void
interface Options {
  /** Keys of the texts that the composer shows with the command. */
  params?: string
  description?: string
  /** The user needs one of these permissions in the room. */
  permission?: Permission | Permission[]
  /** The server doesn't know it. */
  clientOnly?: boolean
  /** For a command that only posts its text with an addition: returns the text to post. */
  decorate?: (text: string) => string
}

/** Server commands are stored as the server sends them. */
export interface SlashCommand extends Options {
  command: string
  callback?: Callback
  /** Called with the server's response. */
  result?: Result
  providesPreview?: boolean
  /** The installed app that it belongs to. */
  appId?: string
}

const changes = new Dependency()

/** Whether both lists are here: the client's own commands and the server's. */
const isListed = new ReactiveVar(false)

/** How long a text waits for the lists, in ms. */
const patience = 20_000

/** The commands that a message can run by starting with "/". */
export const slashCommands = {
  /** By name. It has no prototype, so "/constructor" is not a command. */
  commands: Object.create(null) as Record<string, SlashCommand>,

  /** Reactive. */
  all() {
    changes.depend()
    return Object.values(slashCommands.commands)
  },

  /** Waits for all commands to be known. Resolves to false if that takes too long. */
  listed: () =>
    Promise.race([
      until(() => isListed.get()).then(() => true),
      new Promise<false>((resolve) => setTimeout(resolve, patience, false)),
    ]),

  add(command: string, callback?: Callback, options: Options = {}, result?: Result) {
    slashCommands.commands[command] = { ...options, command, callback, result }
  },

  run(command: string, params: string, message: Message, triggerId?: string) {
    const { callback } = slashCommands.commands[command] ?? {}
    if (typeof callback !== 'function') return undefined
    if (!message?.rid) {
      const reason = 'Executing a command requires at least a message with a room id.'
      throw new RealtimeError('invalid-command-usage', reason)
    }
    return callback(command, params, message, triggerId)
  },
}

export interface CommandCall {
  cmd: string
  params: string
  msg: Message
  triggerId?: string
}

const checkCommand = record<SlashCommand>([], ['command'])

/** Registers the client's commands now, and loads the server's at each login. */
export const startSlashCommands = () => {
  realtime.stubs({
    slashCommand({ cmd, params, msg, triggerId }) {
      const method = 'slashCommand'
      if (!this.userId) throw new RealtimeError('error-invalid-user', 'Invalid user', { method })
      if (!cmd || !slashCommands.commands[cmd]) {
        throw new RealtimeError('error-invalid-command', 'Invalid Command Provided', { method })
      }
      return slashCommands.run(cmd, params ?? '', msg, triggerId)
    },
  })
  mirror(
    () => APIClient.v1.get('commands.list'),
    ({ commands }) => {
      const known = slashCommands.commands
      // Those of apps that were removed while nobody listened.
      for (const { command, appId } of Object.values(known)) if (appId) delete known[command]
      // Merge, to keep the client's own handlers. Who may run it is for the server to say.
      for (const command of passing(checkCommand, commands)) {
        known[command.command] = { ...known[command.command], permission: undefined, ...command }
      }
      changes.changed()
      isListed.set(true)
    },
  )
}
