import { registerOrganizationRooms } from './roomTypes'

/** What the organisation layer adds to the chat, after every other feature has registered. */
export const registerVyloInChat = () => {
  registerOrganizationRooms()
}
