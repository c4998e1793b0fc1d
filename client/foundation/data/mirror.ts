import { accounts } from '../../platform/accounts'
import { retry } from '../../platform/retry'
import { CachedCollectionManager } from './cachedCollections'

/**
 * Loads data at each login and reconnection. For data whose server events carry only changes, which are missed while
 * offline. An answer that `take` can't use is asked for again, one of null leaves the data as they are. Returns a
 * function that loads it again at once.
 */
export const mirror = <R>(load: () => Promise<R>, take: (answer: R) => void) => {
  let turn = 0
  const refresh = () =>
    accounts.duringLogin(async (ended) => {
      const own = ++turn
      const wanted = () => own === turn && !ended.aborted
      await retry(async () => {
        const answer = await load()
        if (answer && wanted()) take(answer)
      }, wanted)
    })
  accounts.onLogin(refresh)
  CachedCollectionManager.onReconnect(() => accounts.userId() && refresh())
  return refresh
}
