import { ChatRoom } from '../foundation/data/collections'
import type { MessageRecord } from '../foundation/data/records'
import { promises } from '../foundation/hooks'
import { settings } from '../foundation/settings'
import { accounts } from '../platform/accounts'
import { onDemand } from '../platform/onDemand'
import { autorun } from '../platform/reactivity'
import type { Outgoing } from '../rooms/composer/slashCommand'
import { isConfidential, wantsOffTheRecord } from '../rooms/confidential'
import { forgetKeys } from './e2e/deviceEntries'

const e2eModule = onDemand(() => import('./e2e/e2e').then(({ e2e }) => e2e.register()))
const otrModule = onDemand(() => import('./otr/OTR').then(({ OTR }) => OTR.register()))

/** Nothing while the feature is off, or its code is still on the way. */
const e2e = () => (settings.get('E2E_Enable') ? e2eModule() : undefined)
export const otr = () => (settings.get('OTR_Enable') ? otrModule() : undefined)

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
  else if (message.t === 'otr') {
    otr()?.missMessage(message)
    message = { ...message, msg: '', cipherText: message.msg }
  }
  return message.t === 'e2e' ? (e2e()?.decryptMessage(message) ?? message) : message
}

export const registerEncryption = () => {
  promises.add('onClientBeforeSendMessage', beforeSend, promises.priority.HIGH, 'encryption')
  promises.add('onClientMessageReceived', received, promises.priority.HIGH, 'encryption')
  accounts.onLogout(forgetKeys)
  autorun(() => accounts.userId() && [e2e(), otr()])
}
