import { autorun, computed, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { latest } from '../../platform/requests'

/**
 * The server's answer for a key, asked for again only when the key changes. It is undefined while it is on its way or
 * there is no key. A failure goes to the console and leaves `fallback`.
 */
export const fetched = <Key extends string | number, Value>(
  key: () => Key | undefined,
  request: (key: Key) => Promise<Value>,
  fallback?: Value,
) => {
  const value = new ReactiveVar<Value | undefined>(undefined)
  const newest = latest(request)
  const currentKey = computed(key)

  const load = async (key: Key | undefined) => {
    value.set(undefined)
    if (key === undefined) return newest.drop()
    try {
      value.set(await newest.run(key))
    } catch (error) {
      console.error(error)
      value.set(fallback)
    }
  }

  autorun(() => {
    const key = currentKey()
    nonreactive(() => load(key))
  })
  return () => value.get()
}
