import { setTimeout as wait } from 'node:timers/promises'
import type { RetryDelay } from '../../../client/integrations/records'
import { perServer } from '../../core/area'
import { isLoopback } from '../../core/loopback'
import type { Server } from '../../core/server'
import { postPayload, requirePoster, roomsOf } from './posting'
import { type Call, calls, type EventData, type Webhook, webhooks } from './tables'

/** Ends the calls and waits that are under way. */
export const stopper = perServer(() => new AbortController())

const secondsBefore: Record<RetryDelay, (retry: number) => number> = {
  'powers-of-ten': (retry) => 10 ** retry,
  'powers-of-two': (retry) => 2 ** retry,
  'increments-of-two': (retry) => retry * 2,
}
const longestWait = 3600

const post = async (url: string, data: object, stopped: AbortSignal) => {
  const response = await fetch(url, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(data),
    // A redirect could lead off this machine.
    redirect: 'manual',
    signal: AbortSignal.any([stopped, AbortSignal.timeout(10_000)]),
  })
  if (response.status !== 200) throw new Error(`The answer had the status ${response.status}`)
  return response.text()
}

const postAnswer = (server: Server, webhook: Webhook, data: EventData, answer: string) => {
  const payload = answer.trim().startsWith('{') ? JSON.parse(answer) : {}
  if (!payload.text) return
  const poster = requirePoster(server, webhook.impersonateUser ? data.user_name : webhook.username)
  const rooms = webhook.targetRoom
    ? roomsOf(server, poster, webhook.targetRoom)
    : server.data.rooms.find({ _id: data.channel_id ?? '' })
  return postPayload(server, webhook, poster, rooms, payload)
}

/** Each try is one entry of the history. */
const callAddress = async (server: Server, webhook: Webhook, data: EventData, url: string, retry = 0) => {
  const { signal } = stopper(server)
  const now = new Date()
  const httpCallData = { token: webhook.token, ...data }
  const begun = { event: webhook.event!, step: 'calling', data, url, httpCallData, _createdAt: now, _updatedAt: now }
  const { _id } = calls(server).insert({ integrationId: webhook._id, ...begun })
  const note = (fields: Partial<Call>) => calls(server).update(_id, { $set: fields })

  if (!isLoopback(url)) return note({ step: 'refused', error: true, httpError: 'The stand-in calls only this machine' })
  const answer = await post(url, httpCallData, signal).catch((error: Error) => {
    note({ step: 'call-failed', error: true, httpError: error.message })
  })
  if (answer === undefined) {
    if (!webhook.retryFailedCalls || retry >= webhook.retryCount!) return
    const seconds = Math.min(secondsBefore[webhook.retryDelay!](retry + 1), longestWait)
    const due = await wait(seconds * 1000, true, { signal }).catch(() => false)
    if (due && webhooks(server).findOne(webhook._id)?.enabled) await callAddress(server, webhook, data, url, retry + 1)
    return
  }
  try {
    const processSentMessage = postAnswer(server, webhook, data, answer)
    note({ step: 'answered', finished: true, httpResult: answer, processSentMessage })
  } catch (error) {
    note({ step: 'answer-refused', error: true, httpResult: answer, errorStack: String(error) })
  }
}

export const callWebhook = (server: Server, webhook: Webhook, data: EventData) => {
  for (const url of webhook.urls ?? []) callAddress(server, webhook, data, url).catch(console.error)
}
