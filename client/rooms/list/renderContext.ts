import { ChatRoom, ChatSubscription, Users } from '../../foundation/data/collections'
import type { RoomRecord, SubscriptionRecord, UserRecord } from '../../foundation/data/records'
import { settings } from '../../foundation/settings'
import { prefers } from '../../foundation/users/preferences'
import { accounts } from '../../platform/accounts'
import { isPhone } from '../../platform/host'

/** Data shared by a room's messages, for rendering and for message actions. */
export interface MessageContext {
  u?: UserRecord
  room?: RoomRecord
  /** Absent if the user is not a member. */
  subscription?: SubscriptionRecord
  settings: ReturnType<typeof renderSettings>
}

const renderSettings = () => ({
  autoImageLoad: prefers('autoImageLoad'),
  saveMobileBandwidth: isPhone && prefers('saveMobileBandwidth'),
  collapseMediaByDefault: prefers('collapseMediaByDefault'),
  showreply: true,
  showReplyButton: true,
  hideRoles: !settings.get('UI_DisplayRoles') || prefers('hideRoles'),
  UI_Use_Real_Name: settings.get('UI_Use_Real_Name'),
  Chatops_Username: settings.get('Chatops_Username'),
  Message_Read_Receipt_Enabled: settings.get('Message_Read_Receipt_Enabled'),
  API_Embed: settings.get('API_Embed'),
  API_EmbedDisabledFor: settings.get('API_EmbedDisabledFor'),
  /** In ms. */
  Message_GroupingPeriod: (settings.get('Message_GroupingPeriod') ?? 0) * 1000,
})

/** Reactive, except for the room record, which changes with every message. */
export const messageContext = (rid: string): MessageContext => ({
  u: Users.findOne(accounts.userId(), { fields: { name: 1, username: 1 } }),
  room: ChatRoom.findOne(rid, { reactive: false, fields: { _updatedAt: 0, lastMessage: 0 } }),
  subscription: ChatSubscription.findOne({ rid }, { fields: { rid: 1, name: 1, ignored: 1 } }),
  settings: renderSettings(),
})
