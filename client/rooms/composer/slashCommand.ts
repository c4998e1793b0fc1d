import { type SlashCommand, slashCommands } from '../../foundation/chat/slashCommands'
import { generateTriggerId } from '../../foundation/chat/triggers'
import { ChatMessage } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { hasAtLeastOnePermission } from '../../foundation/users/permissions'
import { randomId } from '../../platform/random'
import { type RealtimeError, realtime } from '../../platform/realtime'
import { isConfidential } from '../confidential'
import { RoomManager } from '../RoomManager'
import type { ChatMessages } from './ChatMessages'
import { fetchMessage } from './delivery'

export type Outgoing = Pick<MessageRecord, '_id' | 'rid' | 'msg' | 'tmid' | 'location' | 't' | 'e2e'>

/** The result of starting a send. `answer` settles when the server replies. */
export interface Sent {
  answer: Promise<unknown>
  /** The text actually sent, if it was end-to-end encrypted. */
  cipherText?: string
}

export const mayRun = ({ permission }: SlashCommand, rid: string) =>
  !permission || hasAtLeastOnePermission(permission, rid)

/** Shows a private notice that the command doesn't exist, above the box where it was typed. */
const notice = ({ rid, tmid }: ChatMessages, command: string) =>
  ChatMessage.insert({
    _id: randomId(),
    rid,
    tmid,
    ts: new Date(realtime.serverTime()),
    msg: t('No_such_command', { command }),
    u: { _id: '', username: settings.get('InternalHubot_Username') },
    private: true,
  })

/** What follows on further lines belongs to the message, not to the command. */
const parse = ({ msg }: Pick<Outgoing, 'msg'>) => {
  const [line = '', name = '', params = ''] = /^\/(\S+)(?:\s+(.*))?/.exec(msg) ?? []
  return { line, name, params }
}

/** These commands manage rooms and users. Any other may post its text as a message, unencrypted. */
const managing =
  /^(archive|unarchive|create|help|hide|invite|invite-all-(to|from)|join|kick|leave|part|mute|unmute|open|status|topic)$/

const leaving = /^(leave|part)$/

/** Whether a text can go where a reply is to go: into a thread, or behind a quote. */
export const isReply = (text: string, inThread: boolean) => {
  const { name } = parse({ msg: text })
  const command = slashCommands.commands[name]
  return !command || command.decorate !== undefined || (inThread && !managing.test(name))
}

/** The lines behind the command that a text starts with. */
export const linesBehind = (text: string, rid: string) => {
  const { line, name } = parse({ msg: text })
  const command = slashCommands.commands[name]
  return command && mayRun(command, rid) ? text.slice(line.length).trim() : ''
}

/** Applies a command such as "/shrug" locally instead of on the server, so that the result can be encrypted or quote. */
export const withoutDecorator = (message: Outgoing) => {
  const { line, name, params } = parse(message)
  const decorate = slashCommands.commands[name]?.decorate
  return decorate && { ...message, msg: decorate(params + message.msg.slice(line.length)) }
}

/** Waits for the lists of commands, unless the one that a message starts with is already here. */
export const findCommand = async (message: Outgoing) => {
  const { name } = parse(message)
  const command = slashCommands.commands[name]
  const isReady = !name || (command && mayRun(command, message.rid))
  if (!isReady && !(await slashCommands.listed())) throw new Error('no-answer')
}

/** Runs the command that a message starts with. Returns "unsent" if it doesn't exist, and undefined for plain text. */
export const processSlashCommand = (composer: ChatMessages, message: Outgoing): Sent | 'unsent' | undefined => {
  const { line, name, params } = parse(message)
  if (!name) return undefined
  const command = slashCommands.commands[name]
  if (!command || !mayRun(command, message.rid)) {
    if (settings.get('Message_AllowUnrecognizedSlashCommand')) return undefined
    notice(composer, name)
    return 'unsent'
  }
  const isSecret = isConfidential(message.rid)
  if (isSecret && !managing.test(name)) throw new Error('Command_would_not_be_encrypted')
  if (command.clientOnly) return { answer: Promise.resolve(command.callback?.(name, params, message)) }
  const call = { cmd: name, params, msg: isSecret ? { ...message, msg: line } : message }
  const sent = realtime.call('slashCommand', { ...call, triggerId: generateTriggerId(command.appId) })
  if (leaving.test(name)) RoomManager.leftByUser(message.rid, sent)
  const answer = sent.catch(async (error: RealtimeError) => {
    // A command that posts its text does so under the message's id.
    if (error.error !== 'connection-lost' || !(await fetchMessage(message._id))) throw error
  })
  const { result } = command
  return {
    answer: result
      ? answer.then(
          (value) => result(undefined, value, call),
          (error) => result(error, undefined, call),
        )
      : answer,
  }
}
