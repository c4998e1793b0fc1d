import { Key } from '@solid-primitives/keyed'
import type { JSX } from 'solid-js'

/** A list in which an item keeps its elements for as long as its key stays. Apps may use a key twice. */
export const Keyed = <Item,>(props: {
  each: Item[]
  by: (item: Item) => string
  children: (item: () => Item) => JSX.Element
}) => {
  const rows = () => {
    const counts = new Map<string, number>()
    return props.each.map((item) => {
      const key = props.by(item)
      counts.set(key, (counts.get(key) ?? 0) + 1)
      return { item, key: `${counts.get(key)} ${key}` }
    })
  }
  return (
    <Key each={rows()} by="key">
      {(row) => props.children(() => row().item)}
    </Key>
  )
}
