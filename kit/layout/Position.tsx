import { createEffect, createSignal, onCleanup, type ParentProps, splitProps } from 'solid-js'
import { Portal } from 'solid-js/web'
import { joinClasses } from '../box/classes'
import { type HandedDown, handDown } from '../box/handDown'
import type { Style } from '../box/style'
import { AnimatedVisibility, type Visibility } from './AnimatedVisibility'
import { type Placement, place } from './placement'

const pause = 30

/** Runs `update` now and whenever the elements may have moved: at most once a pause, and once after the last cause. */
const follow = (elements: Element[], update: () => void) => {
  let timer: ReturnType<typeof setTimeout> | undefined
  let missed = false
  const run = () => {
    missed = timer !== undefined
    if (missed) return
    update()
    timer = setTimeout(() => {
      timer = undefined
      if (missed) run()
    }, pause)
  }
  run()

  const observer = new ResizeObserver(run)
  for (const element of elements) observer.observe(element)
  // Scroll events don't bubble, but every element's can be captured.
  addEventListener('scroll', run, true)
  addEventListener('resize', run)
  onCleanup(() => {
    clearTimeout(timer)
    observer.disconnect()
    removeEventListener('scroll', run, true)
    removeEventListener('resize', run)
  })
}

interface PositionProps extends ParentProps {
  anchor: HTMLElement | undefined
  placement?: Placement
  /** "stretch", the default, is as wide as the anchor. */
  width?: 'stretch' | 'auto'
  className?: string
  style?: Style
}

/** Draws the next `Box` at the end of the page, fixed beside an anchor. */
export const Position = (props: PositionProps) => {
  const [element, setElement] = createSignal<HTMLElement>()
  const [placed, setPlaced] = createSignal<Style>()

  createEffect(() => {
    const { anchor, placement = 'bottom center', width = 'stretch' } = props
    const target = element()
    if (!anchor || !target) return
    follow([anchor, target], () => {
      const stretched = width === 'stretch' ? { width: anchor.offsetWidth } : undefined
      const extent = { width: target.offsetWidth, height: target.offsetHeight, ...stretched }
      const view = { width: innerWidth, height: innerHeight }
      setPlaced({ ...stretched, ...place(placement, anchor.getBoundingClientRect(), extent, view) })
    })
  })

  const positioned = (above: HandedDown): HandedDown => ({
    className: joinClasses(above.className, 'pnx-position', props.className),
    style: { ...above.style, ...placed(), ...props.style },
    ref: (next) => {
      setElement(next)
      above.ref?.(next)
    },
  })

  return <Portal>{handDown(positioned, () => props.children)}</Portal>
}

export const PositionAnimated = (props: PositionProps & { visible?: Visibility }) => {
  const [own, rest] = splitProps(props, ['visible'])
  return (
    <AnimatedVisibility visibility={own.visible}>
      <Position {...rest} />
    </AnimatedVisibility>
  )
}
