import { sessionStore } from '../../platform/storage'

interface Kept<Value> {
  /** Missing if it is for whoever signs in next. */
  userId?: string
  value: Value
}

/**
 * What a user goes on with when he signs in again in this tab, even if that leads through another site. The next login is
 * the end of it, whoever's it is: call `take` at each.
 */
export const keptForNextLogin = <Value>(key: string) => {
  let held: Kept<Value> | undefined
  // The browser may bring this page back when a later one has already used it.
  addEventListener('pagehide', () => {
    held = undefined
  })
  return {
    /** The page holds the `value`; only what is `stored` enters the browser's storage, for a later page. */
    leave(value: Value, stored: Value | undefined, userId?: string) {
      held = { userId, value }
      if (stored === undefined) sessionStore.remove(key)
      else sessionStore.set(key, JSON.stringify({ userId, value: stored } satisfies Kept<Value>))
    },
    take(userId: string) {
      const kept = held ?? sessionStore.parsed<Kept<Value>>(key)
      held = undefined
      sessionStore.remove(key)
      return [userId, undefined].includes(kept?.userId) ? kept?.value : undefined
    },
  }
}
