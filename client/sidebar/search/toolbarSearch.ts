import { afterFlush, ReactiveVar, until } from '../../platform/reactivity'
import { isTemplateLoaded } from '../../platform/templates'
import { menu } from '../../shell/drawer/menu'
import { opening } from '../../shell/overlays/keptKeys'

const opened = new ReactiveVar(false)

/** The search overlay of the room list. */
export const toolbarSearch = {
  /** Whether the sidebar was opened just for the search. On a phone it then closes with it. */
  shortcut: false,

  isOpen: () => opened.get(),

  show(shortcut: boolean) {
    opening(until(() => isTemplateLoaded('toolbar')))
    menu.open()
    toolbarSearch.shortcut = shortcut
    // Wait for the drawer, which takes the focus when it opens.
    afterFlush(() => opened.set(true))
  },

  close() {
    opened.set(false)
    if (toolbarSearch.shortcut) menu.close()
  },
}
