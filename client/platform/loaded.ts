import { autorun, nonreactive, ReactiveVar } from './reactivity'
import { realtime } from './realtime'
import { latest } from './requests'

/**
 * One answer of the server, held for a screen. It is asked for again when what `request` has read changes, or the answer
 * to some call was lost; the old one stays until the new one is here. `request` returns nothing while there is nothing to
 * ask for.
 */
export const loaded = <Value>(request: () => Promise<Value> | undefined) => {
  const value = new ReactiveVar<Value | undefined>(undefined)
  const error = new ReactiveVar<unknown>(undefined)
  const newest = latest(async (answer?: Promise<Value>) => answer)

  const load = () => {
    const answer = request()
    error.set(undefined)
    nonreactive(() => newest.run(answer)).then(
      (result) => value.set(result),
      (reason) => error.set(reason),
    )
  }
  autorun(() => {
    realtime.unseenChanges.depend()
    load()
  })

  return {
    value: () => value.get(),
    error: () => error.get(),
    loading: newest.running,
    reload: () => nonreactive(load),
    /** Takes a value that an event has brought. It is newer than any answer that is under way. */
    set(newer: Value) {
      newest.drop()
      error.set(undefined)
      value.set(newer)
    },
  }
}
