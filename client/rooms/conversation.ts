import { lastingQuery } from '../foundation/chat/roomTypes'
import { realtime } from '../platform/realtime'
import { router } from '../platform/router'

/** Returns the conversation with a user, which begins with this if there is none. */
export const startConversation = (username: string) =>
  realtime.apply('createDirectMessage', [username], { repeatable: true })

/** The page asks for what hasn't arrived yet. */
export const goToConversation = async (username: string, isAwaited = router.stays()) => {
  const room = await startConversation(username)
  if (room?.rid && isAwaited()) router.go('direct', { username }, lastingQuery())
}
