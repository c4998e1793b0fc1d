import { afterFlush, ReactiveVar } from '../../platform/reactivity'
import { menu } from '../../shell/drawer/menu'

const opened = new ReactiveVar(false)

/** The search that lies over the rooms. */
export const toolbarSearch = {
  /** Whether the sidebar came for the search alone: on a phone, it then goes with it. */
  shortcut: false,

  isOpen: () => opened.get(),

  show(shortcut: boolean) {
    menu.open()
    toolbarSearch.shortcut = shortcut
    // The drawer takes the focus as it comes.
    afterFlush(() => opened.set(true))
  },

  close() {
    opened.set(false)
    if (toolbarSearch.shortcut) menu.close()
  },
}
