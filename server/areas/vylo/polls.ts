/*
 * Accepts polls in messages and counts the votes on them. The hook rebuilds a poll from what the
 * client sent before it enters the draft, and setVote later adds usernames to the choices of the
 * stored message. The votes live inside the message itself, so there is no table of their own.
 */
import type { Poll } from '../../../client/vylo/polls/names'
import { endOf, hasVoted, MAX_CHOICES } from '../../../client/vylo/polls/poll'
import { requireUserMessage } from '../../chat/messages'
import { check, checkArrayOf } from '../../core/check'
import { notAllowed, ServerError } from '../../core/errors'
import type { Server } from '../../core/server'

/** Keeps only what a client may set: no votes. */
const toPoll = (sent: unknown): Poll => {
  check(sent, 'object')
  const { question, choices, duration } = sent
  check(question, 'string')
  checkArrayOf(choices, 'object')
  check(duration, 'object')
  const { hours, minutes } = duration
  check(hours, 'number')
  check(minutes, 'number')
  if (choices.length < 2 || choices.length > MAX_CHOICES) throw new ServerError('error-invalid-message', 'Invalid poll')
  // Ids become strings, and setVote compares strictly, so a vote must name its choice by a string.
  return {
    question,
    choices: choices.map(({ id, value }) => ({ id: String(id), value: String(value) })),
    duration: { hours, minutes },
  }
}

export const register = (server: Server) => {
  server.hooks.on('messageReceived', (draft, { t, poll }) => {
    if (t === 'vylo_poll') Object.assign(draft, { t, poll: toPoll(poll) })
  })

  server.method('setVote', function (messageId, choiceId) {
    const username = this.requireUser().username!
    const message = requireUserMessage(server, this, messageId)
    const choices = message.poll?.choices ?? []
    const chosen = choices.find(({ id }) => id === choiceId)
    // A message without a poll has no choices and fails at the first test, before endOf is asked.
    // A user votes once and cannot switch, and a vote at the very end is too late.
    if (!chosen || hasVoted(choices, username) || Date.now() >= endOf(message)) throw notAllowed()
    const counted = { ...chosen, usernames: [...(chosen.usernames ?? []), username] }
    // Writes the whole list back, with the chosen entry replaced by its copy.
    server.data.messages.update(message._id, {
      $set: { 'poll.choices': choices.map((one) => (one === chosen ? counted : one)) },
    })
  })
}
