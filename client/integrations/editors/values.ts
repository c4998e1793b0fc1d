/*
 * Translates between stored webhooks and the flat values of the editors' forms, in both
 * directions. `incomingValues` and `outgoingValues` fill a form from a record or from the
 * defaults, the two error functions check it, and `incomingFields` and `outgoingFields` build what
 * is sent. Lists are edited as text: they are joined on the way in and split again on the way out.
 */
import { t } from '../../foundation/language/texts'
import { randomId } from '../../platform/random'
import type { Errors } from '../../shell/forms/createForm'
import {
  defaultRetries,
  defaultUsername,
  type IncomingFields,
  type Integration,
  type OutgoingFields,
  outgoingEvent,
} from '../records'

/** What the incoming editor's form holds. Without a stored record, it is that of a new webhook. */
export const incomingValues = (stored: Partial<Integration> = { username: defaultUsername }) => ({
  _id: stored._id,
  enabled: stored.enabled === true,
  name: stored.name ?? '',
  channel: String(stored.channel ?? ''),
  username: stored.username ?? '',
  alias: stored.alias ?? '',
  avatar: stored.avatar ?? '',
  emoji: stored.emoji ?? '',
  token: stored.token ?? '',
  scriptEnabled: stored.scriptEnabled === true,
  script: stored.script ?? '',
  scriptError: stored.scriptError,
})

/**
 * Stands in for a whole missing record, not for single missing fields: a stored webhook without
 * `retryFailedCalls` opens with retries off. Each call draws a new token.
 */
const newOutgoing = () => ({ username: defaultUsername, token: randomId(24), retryFailedCalls: true, runOnEdits: true })

/**
 * The separators must match those in `outgoingFields`: a comma for words and a line break for
 * addresses. The count may be undefined because its number field can be emptied.
 */
export const outgoingValues = (stored: Partial<Integration> = newOutgoing()) => ({
  ...incomingValues(stored),
  event: stored.event ?? '',
  triggerWords: stored.triggerWords?.join(',') ?? '',
  targetRoom: stored.targetRoom ?? '',
  urls: stored.urls?.join('\n') ?? '',
  impersonateUser: stored.impersonateUser === true,
  retryFailedCalls: stored.retryFailedCalls === true,
  retryCount: (stored.retryCount ?? defaultRetries.retryCount) as number | undefined,
  retryDelay: stored.retryDelay ?? defaultRetries.retryDelay,
  triggerWordAnywhere: stored.triggerWordAnywhere === true,
  runOnEdits: stored.runOnEdits === true,
})

/** The outgoing editor has all of these too. */
export type Values = ReturnType<typeof incomingValues>
export type OutgoingValues = ReturnType<typeof outgoingValues>

/** The named texts that are not blank, trimmed. */
export const filled = <Name extends string>(values: Record<NoInfer<Name>, string>, ...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, values[name].trim()]).filter(([, text]) => text)) as Partial<
    Record<Name, string>
  >

/**
 * Blank items go, but the others keep their inner spaces: " a, ,, b" gives "a" and " b". An empty
 * text gives an empty list.
 */
const items = (text: string, separator: string) =>
  text
    .trim()
    .split(separator)
    .filter((item) => item.trim())

/** What keeps the form from being saved: one thing at a time. */
export const incomingErrors = ({ channel, username }: Values): Errors<Values> => {
  if (!channel.trim()) return { channel: t('The_channel_name_is_required') }
  if (!username.trim()) return { username: t('The_username_is_required') }
  return {}
}

/**
 * The first failing rule wins, so the order of the checks is the order in which the user meets
 * them.
 */
export const outgoingErrors = (values: OutgoingValues): Errors<OutgoingValues> => {
  // Tells which fields the event shows; a hidden one must not block the save.
  const { use } = outgoingEvent(values.event)
  const required = (label: string) => t('error-the-field-is-required', { field: t(label) })
  // An impersonating webhook needs no username of its own.
  if (!values.username.trim() && !values.impersonateUser) return { username: t('The_username_is_required') }
  if (!values.urls.trim()) return { urls: t('You_should_inform_one_url_at_least') }
  if (use.channel && !values.channel.trim()) return { channel: required('Channel') }
  if (use.targetRoom && !values.targetRoom.trim()) return { targetRoom: required('TargetRoom') }
  return {}
}

/**
 * Channel and username are present even when blank, as `incomingErrors` has refused that before.
 * The other texts are left out when blank.
 */
export const incomingFields = (values: Values): IncomingFields => ({
  enabled: values.enabled,
  channel: values.channel.trim(),
  username: values.username.trim(),
  ...filled(values, 'alias', 'emoji', 'avatar', 'name', 'script'),
  scriptEnabled: values.scriptEnabled,
})

/** What the form hides is not sent, or sent with its default. */
export const outgoingFields = (values: OutgoingValues): OutgoingFields => {
  const { event, enabled, scriptEnabled, impersonateUser, retryFailedCalls } = values
  // Spreading false adds nothing, so a field that the event does not use gets no key at all.
  const { use } = outgoingEvent(event)
  // An emptied count becomes 0 here, and 0 gives way to the default below. So does 0.5, once it is
  // cut to a whole number, whereas 2.9 is sent as 2.
  const { retryCount = 0, retryDelay } = retryFailedCalls ? values : defaultRetries
  return {
    event,
    enabled,
    username: values.username.trim(),
    ...(use.channel && filled(values, 'channel')),
    ...(use.targetRoom && filled(values, 'targetRoom')),
    ...filled(values, 'alias', 'emoji', 'avatar', 'name'),
    ...(use.triggerWords && { triggerWords: items(values.triggerWords, ',') }),
    urls: items(values.urls, '\n'),
    ...filled(values, 'token', 'script'),
    scriptEnabled,
    impersonateUser,
    retryFailedCalls,
    retryCount: Math.trunc(retryCount) || defaultRetries.retryCount,
    retryDelay,
    triggerWordAnywhere: use.triggerWords && values.triggerWordAnywhere,
    runOnEdits: use.triggerWords && values.runOnEdits,
  }
}
