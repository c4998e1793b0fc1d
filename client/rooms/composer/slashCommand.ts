import { slashCommands } from '../../foundation/chat/slashCommands'
import { generateTriggerId } from '../../foundation/chat/triggers'
import { ChatMessage } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { hasAtLeastOnePermission } from '../../foundation/users/permissions'
import { randomId } from '../../platform/random'
import { realtime } from '../../platform/realtime'
import { isConfidential } from '../confidential'

/** A message as it leaves. */
export type Outgoing = Pick<MessageRecord, '_id' | 'rid' | 'msg' | 'tmid' | 'location' | 't' | 'e2e'>

/** What became of a text that has left: the server's answer, still on its way. */
export interface Sent {
  answer: Promise<unknown>
  /** What was sent in its place, if it was encrypted end to end. */
  cipherText?: string
}

/** Tells only this person that there is no such command. */
const notice = ({ rid }: Outgoing, command: string) =>
  ChatMessage.insert({
    _id: randomId(),
    rid,
    ts: new Date(realtime.serverTime()),
    msg: t('No_such_command', { command }),
    u: { _id: '', username: settings.get('InternalHubot_Username') },
    private: true,
  })

/** What follows on further lines belongs to the message, not to the command. */
const parse = ({ msg }: Outgoing) => {
  const [line = '', name = '', params = ''] = /^\/(\S+)(?:\s+(.*))?/.exec(msg) ?? []
  return { line, name, params }
}

/** These manage rooms and people. Any other command may make a message of its text, which would not be encrypted. */
const managing =
  /^(archive|unarchive|create|help|hide|invite|invite-all-(to|from)|join|kick|leave|part|mute|unmute|open|status|topic)$/

/** Does here what the server would do for a command such as "/shrug", so that the result can be encrypted. */
export const withoutDecorator = (message: Outgoing) => {
  const { line, name, params } = parse(message)
  const decorate = slashCommands.commands[name]?.decorate
  return decorate && { ...message, msg: decorate(params + message.msg.slice(line.length)) }
}

/** Runs the command that a message begins with. Gives "unknown" if there is none, and nothing if it is just a text. */
export const processSlashCommand = (message: Outgoing): Sent | 'unknown' | undefined => {
  const { line, name, params } = parse(message)
  if (!name) return undefined
  const command = slashCommands.commands[name]
  if (!command || (command.permission && !hasAtLeastOnePermission(command.permission, message.rid))) {
    if (settings.get('Message_AllowUnrecognizedSlashCommand')) return undefined
    notice(message, name)
    return 'unknown'
  }
  const isSecret = isConfidential(message.rid)
  if (isSecret && !managing.test(name)) throw new Error('Command_would_not_be_encrypted')
  if (command.clientOnly) return { answer: Promise.resolve(command.callback?.(name, params, message)) }
  const call = { cmd: name, params, msg: isSecret ? { ...message, msg: line } : message }
  const answer = realtime.call('slashCommand', { ...call, triggerId: generateTriggerId(command.appId) })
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
