import { createSignal, createUniqueId } from 'solid-js'

/** Returns an element id that no other call returns. */
export const useUniqueId = () => `pnx-${createUniqueId()}`

/** Returns a flag and a function that flips it. */
export const useToggle = (initial = false) => {
  const [value, setValue] = createSignal(initial)
  return [value, () => void setValue((value) => !value)] as const
}
