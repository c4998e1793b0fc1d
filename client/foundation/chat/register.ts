import { startDates } from '../language/dates'
import { startPresence } from '../users/presence'
import { startUserRoles } from '../users/userRoles'
import { registerMessageTypes } from './messageTypes'

/** The part of the foundation that the sign-in page doesn't need. */
export const registerChatFoundation = () => {
  startDates()
  registerMessageTypes()
  startPresence()
  startUserRoles()
}
