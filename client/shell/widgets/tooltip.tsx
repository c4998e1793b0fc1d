import { drawAtEnd, template, whenDrawn } from '../../platform/templates'

/** Between the tooltip and its target, and between it and the window's edges. */
const gap = 6

const Tooltip = template('tooltip', {
  setup: ({ target }: { content: Node; target: Element }, instance) => {
    whenDrawn(() => {
      const tip = instance.element!
      const around = target.getBoundingClientRect()
      const middle = around.left + around.width / 2
      const left = Math.max(gap, Math.min(middle - tip.offsetWidth / 2, innerWidth - gap - tip.offsetWidth))
      const above = around.top - gap - tip.offsetHeight
      tip.classList.toggle('below', above < 0)
      tip.style.left = `${left}px`
      tip.style.top = `${above < 0 ? around.bottom + gap : above}px`
      tip.style.setProperty('--arrow', `${middle - left}px`)
    })
    return {}
  },
  view: (_, { content }) => (
    <div class="tooltip" role="tooltip">
      <div class="content">{content}</div>
      <div class="tooltip-arrow" />
    </div>
  ),
})

let timer: ReturnType<typeof setTimeout> | undefined
let erase: (() => void) | undefined

/** The page's single tooltip. */
export const tooltip = {
  /** Shows a copy of `content` at `target` a moment later, unless a tooltip is there. */
  showElement(content: HTMLElement, target: Element) {
    if (erase) return
    clearTimeout(timer)
    const copy = content.cloneNode(true) as HTMLElement
    copy.style.display = 'block'
    timer = setTimeout(() => {
      if (target.isConnected) erase = drawAtEnd('tooltip', { content: copy, target })
    }, 300)
  },

  hide() {
    clearTimeout(timer)
    erase?.()
    erase = undefined
  },
}

declare module '../../platform/templates' {
  interface Templates {
    tooltip: typeof Tooltip
  }
}
