import { ReactiveVar } from '../../platform/reactivity'

type Direction = 'asc' | 'desc'

/** The order of a table. Read it in the pager's query, and the list loads again when it changes. */
export const createSort = <Key extends string = string>(by: NoInfer<Key>, direction: Direction = 'asc') => {
  const order = new ReactiveVar({ by, direction })
  const set = (by: Key, direction: Direction = 'asc') => order.set({ by, direction })
  return {
    by: () => order.get().by,
    direction: () => order.get().direction,
    set,
    /** A new column sorts ascending. The same column reverses its direction. */
    toggle: (by: Key) => set(by, order.get().by === by && order.get().direction === 'asc' ? 'desc' : 'asc'),
  }
}

export type Sort<Key extends string> = ReturnType<typeof createSort<Key>>
