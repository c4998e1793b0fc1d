import { registerConference } from './conference/register'
import { registerLivestream } from './livestream/register'
import { registerMeeting } from './meeting/register'
import { registerPeerCalls } from './peer/register'

export const registerCalls = () => {
  registerPeerCalls()
  registerConference()
  registerMeeting()
  registerLivestream()
}
