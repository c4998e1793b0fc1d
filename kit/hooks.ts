import { createSignal, createUniqueId } from 'solid-js'

/** Returns an element id that no other call returns. */
export const useUniqueId = () => `pnx-${createUniqueId()}`

/** Returns a flag and a function that flips it. */
export const useToggle = (initial = false) => {
  const [value, setValue] = createSignal(initial)
  return [value, () => void setValue((value) => !value)] as const
}

/**
 * Returns a function that runs the callback once its calls pause for `delay` ms, with the last call's arguments. A
 * pending call outlives the component, so that a last edit is not lost.
 */
export const useDebouncedCallback = <Args extends unknown[]>(callback: (...args: Args) => void, delay: number) => {
  let timer: ReturnType<typeof setTimeout> | undefined
  return (...args: Args) => {
    clearTimeout(timer)
    timer = setTimeout(() => callback(...args), delay)
  }
}
