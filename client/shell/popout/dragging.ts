import { onCleanup } from 'solid-js'
import { ReactiveVar } from '../../platform/reactivity'

const STEP = 40
const directions: Record<string, [x: number, y: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
}

/** Lets the user move the window: by dragging it and dropping it anywhere on the page, or with the arrow keys. */
export const createDragging = (text: () => string) => {
  const place = new ReactiveVar<{ x: number; y: number } | undefined>(undefined)
  const lifted = new ReactiveVar(false)
  /** Where the user grabbed the window. Undefined during other drags in the page, which are ignored. */
  let grip: { x: number; y: number } | undefined

  const moveTo = (x: number, y: number) => place.set({ x: Math.max(0, x), y: Math.max(0, y) })

  const overPage = (event: DragEvent) => {
    if (!grip) return
    event.preventDefault()
    event.stopPropagation()
    event.dataTransfer!.dropEffect = 'move'
    if (event.type === 'drop') moveTo(event.clientX - grip.x, event.clientY - grip.y)
  }
  for (const type of ['dragenter', 'dragover', 'drop'] as const) {
    window.addEventListener(type, overPage, true)
    onCleanup(() => window.removeEventListener(type, overPage, true))
  }

  return {
    place: () => place.get(),
    lifted: () => lifted.get(),
    start(event: DragEvent & { currentTarget: HTMLElement }) {
      const { left, top } = event.currentTarget.getBoundingClientRect()
      grip = { x: event.clientX - left, y: event.clientY - top }
      event.dataTransfer!.setData('text/plain', text())
      event.dataTransfer!.effectAllowed = 'move'
      // Once the browser has taken the drag image, the window gets out of the way: an iframe in it would swallow the
      // drop.
      setTimeout(() => lifted.set(grip !== undefined))
    },
    nudge(event: KeyboardEvent) {
      const direction = directions[event.key]
      if (!direction) return
      event.preventDefault()
      const { left, top } = (event.target as Element).closest('.pn-popout-wrapper')!.getBoundingClientRect()
      moveTo(left + direction[0] * STEP, top + direction[1] * STEP)
    },
    end() {
      grip = undefined
      lifted.set(false)
    },
  }
}
