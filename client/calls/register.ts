/*
 * Registers peer calls, and the system message that says a video call was started.
 */
import { MessageTypes } from '../foundation/chat/messageTypes'
import { registerPeerCalls } from './peer/register'

export const registerCalls = () => {
  registerPeerCalls()
  MessageTypes.registerType({ id: 'jitsi_call_started', system: true, message: 'Started_a_video_call' })
}
