import type { IconName } from '../../foundation/icons'
import { drawAtEnd, type Slot, type TemplateName } from '../../platform/templates'
import type { Placement } from './placement'

// biome-ignore-start lint/suspicious/noExplicitAny: menus carry whatever their caller and its actions agree on
export interface MenuItem {
  id?: string
  /** Selects the handler for clicks on this item: see `onChoose`. */
  type?: string
  name?: string
  icon?: IconName
  modifier?: string
  action?: (event: Event, data: any) => unknown
  /** An item that only informs: it takes neither the focus nor a click. */
  note?: boolean
}

interface Column {
  groups: { title?: string; items: MenuItem[] }[]
}

export interface PopoverOptions extends Placement {
  /** What was clicked: the menu opens beside it. */
  currentTarget?: Element
  columns?: Column[]
  /** Drawn in place of the columns, with `data`. */
  template?: TemplateName
  data?: any
  popoverClass?: string
  /** Has the class "active" while the menu is open. */
  activeElement?: Element
  onRendered?: () => void
}
// biome-ignore-end lint/suspicious/noExplicitAny: end of the options

/** Returns false to keep the menu open. */
type ChooseHandler = (item: MenuItem, event: Event, options: PopoverOptions) => unknown

const chooseHandlers = new Map<string, ChooseHandler>()
let erase = () => {}

/** The floating menus of the client. One is open at a time. */
export const popover = {
  open(options: PopoverOptions) {
    popover.close()
    erase = drawAtEnd('popover', { options })
  },

  close() {
    erase()
    erase = () => {}
  },

  /** Registers the click handler for all items of a type, in any menu. */
  onChoose(type: string, handler: ChooseHandler) {
    chooseHandlers.set(type, handler)
  },

  choose(item: MenuItem, event: Event, options: PopoverOptions) {
    item.action?.(event, options.data)
    const handler = chooseHandlers.get(item.type ?? '')
    const done = handler ? handler(item, event, options) !== false : item.action !== undefined
    if (done) popover.close()
  },
}

declare module '../../platform/templates' {
  interface Templates {
    popover: Slot<{ options: PopoverOptions }>
  }
}
