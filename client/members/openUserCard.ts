import { roomTypes } from '../foundation/chat/roomTypes'
import { ChatRoom } from '../foundation/data/collections'
import { settings } from '../foundation/settings'
import { type RoomView, roomViewOf } from '../messages/roomView'
import { RealtimeError } from '../platform/calls'
import { instanceOf } from '../platform/templates'
import { goToConversation } from '../rooms/conversation'
import { fireGlobalEvent } from '../shell/embedding/embedding'
import { handleError } from '../shell/errors'
import { Layout } from '../shell/layoutSwitch'
import { opening } from '../shell/overlays/keptKeys'

const showUserCard = ({ rid, panel }: RoomView['members'], username: string) => {
  if (Layout.isEmbedded()) return fireGlobalEvent('click-user-card-message', { username })
  const room = ChatRoom.findOne(rid)
  if (room) panel.showMembers(roomTypes.getConfig(room.t)?.enableMembersListProfile() ? { username } : {})
}

/** Answers a click on an avatar, a name or a mention in a room or its panel. */
export const openPerson = async (element: HTMLElement) => {
  const room = roomViewOf(instanceOf(element))?.members
  const { username, group } = element.dataset
  if (group) return room?.panel.showMembers({ group })
  if (!room || !username) return
  if (!settings.get('UI_Click_Direct_Message')) return showUserCard(room, username)
  try {
    await opening(goToConversation(username))
  } catch (error) {
    // The server hides its own failures behind the code 500; any other is a refusal.
    if (error instanceof RealtimeError && error.error !== 500) showUserCard(room, username)
    else handleError(error)
  }
}
