/*
 * Hooks calls into the chat: call messages get a template of their own, and a login subscribes to
 * the event that rings. The ringing code itself loads with the first ring.
 */
import { MessageTypes } from '../../foundation/chat/messageTypes'
import { Notifications } from '../../foundation/network/streams'
import { accounts } from '../../platform/accounts'
import { templatesFrom } from '../../platform/templates'
import './HeaderButton'

const ring = async (event: unknown) => (await import('./IncomingCall')).ring(event)

export const registerCalls = () => {
  templatesFrom(() => import('./CallMessage'), ['vyloCallMessage'])
  MessageTypes.registerType({ id: 'vylo_call', template: 'vyloCallMessage' })
  accounts.onLogin(() => Notifications.onUser('vylo-call-started', ring))
}
