import { registerConference } from './conference/register'
import { registerLivestream } from './livestream/register'
import { registerMeeting } from './meeting/register'

export const registerCalls = () => {
  registerConference()
  registerMeeting()
  registerLivestream()
}
