/*
 * Fills a server with two example webhooks, an incoming and an outgoing one, and two past calls of
 * the outgoing one. The calls refer to the stored webhook's id and token, so the webhook has to be
 * inserted first. The general room is looked up by name, and the history is written even when it
 * is not there.
 */
import { defaultRetries, defaultUsername } from '../../../client/integrations/records'
import { randomId } from '../../../client/platform/random'
import type { Server } from '../../core/server'
import { ago, day } from '../../sample/time'
import { sampleId } from '../../sample/users'
import { calls, webhooks } from './tables'

export const sample = (server: Server) => {
  // Each use draws its own token, so the two webhooks do not share one.
  const common = (days: number) => ({
    enabled: true,
    channel: '#general',
    username: defaultUsername,
    token: randomId(24),
    scriptEnabled: false,
    _createdAt: ago(days * day),
    _createdBy: { _id: sampleId('admin'), username: 'admin' },
  })
  const url = `${server.url}/outside/echo`

  webhooks(server).insert({
    ...common(30),
    _id: sampleId('builds'),
    type: 'webhook-incoming',
    name: 'Build results',
    alias: 'Build server',
    emoji: ':package:',
  })
  // Fields after the spreads win, so retries are on here whatever defaultRetries says.
  const echo = webhooks(server).insert({
    ...common(12),
    ...defaultRetries,
    _id: sampleId('echo'),
    type: 'webhook-outgoing',
    name: 'Echo',
    event: 'sendMessage',
    triggerWords: ['!echo'],
    urls: [url],
    retryFailedCalls: true,
    runOnEdits: true,
  })

  const room = server.data.rooms.findOne({ name: 'general' })
  const data = { channel_id: room?._id, channel_name: room?.name, user_name: 'ben', text: '!echo anybody there?' }
  const outcomes = [
    { step: 'answered', finished: true, httpResult: JSON.stringify({ text: `ben said: ${data.text}` }) },
    { step: 'call-failed', error: true, httpError: 'The answer had the status 503' },
  ]
  for (const [index, outcome] of outcomes.entries()) {
    // Index 0 lies one day back and index 1 two days, so the failed call is the older one. Each is
    // updated 140 milliseconds after its creation.
    const time = (index + 1) * day
    const times = { _createdAt: ago(time), _updatedAt: ago(time - 140) }
    const httpCallData = { token: echo.token, ...data }
    calls(server).insert({
      integrationId: echo._id,
      event: 'sendMessage',
      data,
      url,
      httpCallData,
      ...times,
      ...outcome,
    })
  }
}

export const hints = (server: Server) =>
  webhooks(server).findOne(sampleId('echo')) ? ['A webhook answers  "!echo hello" in #general'] : []
