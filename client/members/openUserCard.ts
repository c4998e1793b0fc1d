import { lastingQuery, roomTypes } from '../foundation/chat/roomTypes'
import { ChatRoom } from '../foundation/data/collections'
import { settings } from '../foundation/settings'
import { type RoomView, roomViewOf } from '../messages/roomView'
import { RealtimeError } from '../platform/calls'
import { realtime } from '../platform/realtime'
import { router } from '../platform/router'
import { instanceOf } from '../platform/templates'
import { fireGlobalEvent } from '../shell/embedding/embedding'
import { handleError } from '../shell/errors'
import { Layout } from '../shell/layoutSwitch'

export const goToConversation = async (username: string) => {
  const stays = router.stays()
  const room = await realtime.apply('createDirectMessage', [username], { repeatable: true })
  if (room?.rid && stays()) router.go('direct', { username }, lastingQuery())
}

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
    await goToConversation(username)
  } catch (error) {
    // The server hides its own failures behind the code 500; any other is a refusal.
    if (error instanceof RealtimeError && error.error !== 500) showUserCard(room, username)
    else handleError(error)
  }
}
