import { Script } from 'node:vm'
import { outgoingEvents, retryDelays } from '../../../client/integrations/records'
import type { Caller } from '../../core/caller'
import { check, checkArrayOf, checkOptional } from '../../core/check'
import { ServerError } from '../../core/errors'
import type { Server } from '../../core/server'
import { destinations, requireDestination, requirePoster } from './posting'
import type { Webhook } from './tables'

/** The words that stand for every room of a type. */
export const allOfType: Record<string, string> = {
  c: 'all_public_channels',
  p: 'all_private_groups',
  d: 'all_direct_messages',
}

const typed = (sent: Record<string, unknown>, texts: string[], flags: string[]) => {
  for (const name of texts) checkOptional(sent[name], 'string')
  for (const name of flags) check(sent[name], 'boolean')
  return Object.fromEntries([...texts, ...flags].map((name) => [name, sent[name] ?? undefined])) as Partial<Webhook>
}

/** The stand-in compiles a script to report its syntax errors, but never runs one. */
const scriptErrorOf = (script = '') => {
  try {
    new Script(script)
  } catch (error) {
    const { name, message } = error as Error
    return { name, message }
  }
}

const commonFields = (sent: Record<string, unknown>) => {
  const texts = ['name', 'channel', 'username', 'alias', 'emoji', 'avatar', 'script']
  const fields = typed(sent, texts, ['enabled', 'scriptEnabled'])
  return { ...fields, scriptError: scriptErrorOf(fields.script) }
}

const checkDestinations = (server: Server, caller: Caller, names: string[]) => {
  for (const name of names) {
    const { room } = requireDestination(server, name)
    if (room && !caller.hasPermission('view-room-administration')) caller.requireRoom(room._id)
  }
}

export const checkedIncoming = (server: Server, caller: Caller, sent: unknown): Partial<Webhook> => {
  check(sent, 'object')
  const fields = commonFields(sent)
  checkDestinations(server, caller, destinations(fields.channel))
  requirePoster(server, fields.username)
  return fields
}

export const checkedOutgoing = (server: Server, caller: Caller, sent: unknown): Partial<Webhook> => {
  check(sent, 'object')
  const flags = ['impersonateUser', 'retryFailedCalls', 'triggerWordAnywhere', 'runOnEdits']
  const fields = { ...commonFields(sent), ...typed(sent, ['event', 'targetRoom', 'token', 'retryDelay'], flags) }
  const { urls, triggerWords = [], retryCount } = sent
  checkArrayOf(urls, 'string')
  checkArrayOf(triggerWords, 'string')
  check(retryCount, 'number')
  const use = outgoingEvents.find(({ value }) => value === fields.event)?.use
  if (!use || !retryDelays.includes(fields.retryDelay!)) throw new ServerError(400, 'Invalid event or retry delay')
  if (urls.length === 0 || !urls.every((url) => URL.canParse(url))) throw new ServerError(400, 'Invalid URLs')
  if (use.channel) {
    const named = destinations(fields.channel).filter((name) => !Object.values(allOfType).includes(name))
    checkDestinations(server, caller, named)
  }
  if (use.targetRoom) checkDestinations(server, caller, [fields.targetRoom ?? ''])
  if (fields.username || !fields.impersonateUser) requirePoster(server, fields.username)
  return { ...fields, urls, triggerWords, retryCount }
}
