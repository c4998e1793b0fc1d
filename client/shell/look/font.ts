import { accounts } from '../../platform/accounts'
import { afterFlush, until } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { gate } from '../gate'

/**
 * The font is as large as the chat's script, and on a slow line it would delay the first room by two round trips. So
 * the system's font stands in until the room's data has arrived.
 */
export const postponeFont = async (chatLoaded: () => Promise<void>) => {
  if (!accounts.stored()) return
  const { classList } = document.documentElement
  classList.add('font-postponed')
  await until(() => gate() !== 'loading')
  // Open before the connection is up: the data came from an earlier visit, which has also left the font in the cache.
  if (realtime.status().connected) {
    await chatLoaded()
    await new Promise<void>((resolve) => afterFlush(resolve))
    await realtime.whenIdle()
  }
  classList.remove('font-postponed')
}
