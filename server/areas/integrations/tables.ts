/*
 * Holds the webhooks and the history of their calls, separately for each server, and decides who
 * may manage a webhook. Other code gets a webhook on a caller's behalf through requireWebhook,
 * which combines the lookup with the permission check of mayManage. The counts are worked out from
 * the table at each request.
 */
import { type HistoryEntry, type Integration, type Kind, permissionsOf } from '../../../client/integrations/records'
import { perServer } from '../../core/area'
import type { Caller } from '../../core/caller'
import { check } from '../../core/check'
import { invalid } from '../../core/errors'
import type { Server } from '../../core/server'
import { Table } from '../../core/table'

/**
 * Ownership is decided by the creator's id, so a stored webhook must have one.
 */
export type Webhook = Integration & { _createdBy: { _id: string } }

/** What happened, as it is sent to an outgoing webhook's addresses. */
export interface EventData {
  channel_id?: string
  channel_name?: string
  user_name?: string
  message_id?: string
  text?: string
}

export type Call = HistoryEntry & { integrationId: string; data: EventData; _updatedAt: Date }

export const webhooks = perServer(() => new Table<Webhook>())
export const calls = perServer(() => new Table<Call>())

/**
 * The permission for all webhooks of the kind is enough by itself. The one for own webhooks counts
 * only if the caller created this one.
 */
export const mayManage = (caller: Caller, { type, _createdBy }: Webhook) => {
  const { all, own } = permissionsOf(type === 'webhook-incoming' ? 'incoming' : 'outgoing')
  return caller.hasPermission(all) || (caller.hasPermission(own) && _createdBy._id === caller.userId)
}

/** Returns the webhook if the caller may manage it. */
export const requireWebhook = (server: Server, caller: Caller, id: unknown, kind?: Kind) => {
  caller.requireUser()
  check(id, 'string')
  // Without a kind the type is left out of the selector, and a webhook of either kind is found.
  const webhook = webhooks(server).findOne({ _id: id, ...(kind && { type: `webhook-${kind}` }) })
  // An unknown id and a webhook the caller may not manage give the same error.
  if (!webhook || !mayManage(caller, webhook)) throw invalid('integration')
  return webhook
}

export const integrationCounts = (server: Server) => {
  const count = (selector = {}) => webhooks(server).find(selector).length
  return {
    totalIntegrations: count(),
    totalIncoming: count({ type: 'webhook-incoming' }),
    totalIncomingActive: count({ type: 'webhook-incoming', enabled: true }),
    totalOutgoing: count({ type: 'webhook-outgoing' }),
    totalOutgoingActive: count({ type: 'webhook-outgoing', enabled: true }),
    totalWithScriptEnabled: count({ scriptEnabled: true }),
  }
}
