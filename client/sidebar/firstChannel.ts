import { roomTypes } from '../foundation/chat/roomTypes'
import { CachedChatRoom } from '../foundation/data/collections'
import { settings } from '../foundation/settings'
import { autorun } from '../platform/reactivity'
import { router } from '../platform/router'

/** Opens the room that the administrator wants everybody to begin in, unless the address asks for another page. */
export const openFirstChannel = () =>
  autorun((waiting) => {
    // The bare address first leads on to the page where this person begins.
    if (!CachedChatRoom.ready.get() || router.name() === 'index') return
    waiting.stop()
    const name = settings.get('First_Channel_After_Login')
    const room = router.name() === 'home' && name && roomTypes.findRoom('c', name)
    if (room) roomTypes.openRouteLink('c', room)
  })
