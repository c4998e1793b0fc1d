import { accountMenu } from '../account/accountMenu'
import { ChatRoom } from '../foundation/data/collections'
import type { MessageRecord } from '../foundation/data/records'
import { promises } from '../foundation/hooks'
import { settings } from '../foundation/settings'
import { hasAllPermission } from '../foundation/users/permissions'
import { accounts } from '../platform/accounts'
import { onDemand } from '../platform/onDemand'
import { autorun, session } from '../platform/reactivity'
import { templatesFrom } from '../platform/templates'
import type { Outgoing } from '../rooms/composer/slashCommand'
import { isConfidential, wantsOffTheRecord } from '../rooms/confidential'
import { call } from '../shell/call'
import { TabBar } from '../shell/TabBar'
import { forgetKeys } from './e2e/deviceEntries'

const e2eModule = onDemand(() => import('./e2e/e2e').then(({ e2e }) => e2e.register()))
const otrModule = onDemand(() => import('./otr/OTR').then(({ OTR }) => OTR.register()))

/** Nothing while the feature is off, or its code is still on the way. */
const e2e = () => (settings.get('E2E_Enable') ? e2eModule() : undefined)
const otr = () => (settings.get('OTR_Enable') ? otrModule() : undefined)

/** Only what is known to be public passes without the code that encrypts. If that can't be loaded, nothing is sent. */
const beforeSend = async (message: Outgoing) => {
  const isKnown = ChatRoom.findOne(message.rid) || settings.get('E2E_Enable') === false
  const isSecret = isConfidential(message.rid)
  if (isKnown && !isSecret) return message
  const { encryptOutgoing } = await import('./outgoing').catch(() => Promise.reject(new Error('encryption-error')))
  return encryptOutgoing(message, isSecret)
}

const received = async (sent: MessageRecord) => {
  // Only a matching acknowledgement earns this type: the server can't vouch for a text with it.
  let message = sent.t === 'otr-ack' ? { ...sent, t: 'otr' } : sent
  const session = wantsOffTheRecord(message.rid) && otr()
  if (session) message = await session.decryptMessage(message)
  else if (message.t === 'otr') message = { ...message, msg: '', cipherText: message.msg }
  return message.t === 'e2e' ? (e2e()?.decryptMessage(message) ?? message) : message
}

const openRoom = () => ChatRoom.findOne(session.get('openedRoom'), { fields: { t: 1, encrypted: 1 } })

export const registerEncryption = () => {
  promises.add('onClientBeforeSendMessage', beforeSend, promises.priority.HIGH, 'encryption')
  promises.add('onClientMessageReceived', received, promises.priority.HIGH, 'encryption')
  accounts.onLogout(forgetKeys)
  autorun(() => accounts.userId() && [e2e(), otr()])

  templatesFrom(() => import('./e2e/AccountEncryption'), ['accountEncryption'])
  accountMenu.add({
    id: 'encryption',
    order: 40,
    name: 'Encryption',
    icon: 'key',
    condition: () => Boolean(settings.get('E2E_Enable')),
  })
  templatesFrom(() => import('./otr/OtrPanel'), ['otrFlexTab'])
  TabBar.addButton({
    id: 'e2e',
    groups: ['direct', 'group'],
    i18nTitle: 'E2E',
    icon: 'key',
    order: 10,
    class: () => openRoom()?.encrypted && 'enabled',
    condition() {
      const room = settings.get('E2E_Enable') && openRoom()
      if (!room || !(room.encrypted || ['d', 'p'].includes(room.t))) return false
      return hasAllPermission('edit-room', room._id)
    },
    action() {
      const room = openRoom()
      if (room) call('saveRoomSettings', room._id, 'encrypted', !room.encrypted).catch(() => {})
    },
  })
  TabBar.addButton({
    id: 'otr',
    groups: ['direct'],
    i18nTitle: 'OTR',
    icon: 'key',
    template: 'otrFlexTab',
    order: 11,
    condition: () => Boolean(otr()?.isEnabled()),
  })
}
