import { roomTypes } from '../foundation/chat/roomTypes'
import { CachedChatRoom } from '../foundation/data/collections'
import { settings } from '../foundation/settings'
import { autorun } from '../platform/reactivity'
import { router } from '../platform/router'

/** Opens the start room set by the administrator, unless the URL names another page. */
export const openFirstChannel = () =>
  autorun((waiting) => {
    // The root URL first redirects to the user's start page.
    if (!CachedChatRoom.ready.get() || router.name() === 'index') return
    waiting.stop()
    const name = settings.get('First_Channel_After_Login')
    const room = router.name() === 'home' && name && roomTypes.findRoom('c', name)
    if (room) roomTypes.openRouteLink('c', room)
  })
