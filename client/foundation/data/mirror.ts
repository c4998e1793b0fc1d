import { accounts } from '../../platform/accounts'
import { retry } from '../../platform/retry'
import { CachedCollectionManager } from './cachedCollections'

/**
 * Keeps up with something of which the server's events tell only the changes: loads it at each login, and anew whenever
 * the connection has been away.
 */
export const mirror = <R>(load: () => Promise<R>, take: (answer: R) => void) => {
  let turn = 0
  const refresh = () =>
    accounts.duringLogin(async (ended) => {
      const own = ++turn
      const wanted = () => own === turn && !ended.aborted
      const answer = await retry(load, wanted)
      if (wanted()) take(answer!)
    })
  accounts.onLogin(refresh)
  CachedCollectionManager.onReconnect(() => accounts.userId() && refresh())
}
