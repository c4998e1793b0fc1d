import { accounts } from '../../platform/accounts'
import { autorun, computed, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { latest } from '../../platform/requests'

/**
 * The last answers of each request. The application is built anew whenever the user comes back from a room, and shows
 * them until it has newer ones.
 */
let answers = new WeakMap<object, Map<unknown, unknown>>()
accounts.onLogout(() => {
  answers = new WeakMap()
})

const answersTo = <Value>(request: object) => {
  const known = answers.get(request) ?? new Map()
  answers.set(request, known)
  return known as Map<unknown, Value>
}

/**
 * The server's answer for a key, asked for again only when the key changes. It is undefined while the first one is on its
 * way or there is no key. A failure goes to the console and leaves `fallback`.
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
    const known = answersTo<Value>(request)
    value.set(known.get(key))
    if (key === undefined) return newest.drop()
    try {
      known.set(key, await newest.run(key))
    } catch (error) {
      console.error(error)
    }
    value.set(known.get(key) ?? fallback)
  }

  autorun(() => {
    const key = currentKey()
    nonreactive(() => load(key))
  })
  return () => value.get()
}
