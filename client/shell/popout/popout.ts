import { callbacks } from '../../foundation/hooks'
import { nonreactive, ReactiveVar } from '../../platform/reactivity'
import { drawAtEnd } from '../../platform/templates'
import './Window'
import { type Controls, type PopoutConfig, WindowState } from './windowState'

const shown = new ReactiveVar<WindowState | null>(null)
/** A window without data has the controls of the one before. */
let controls: Controls = { showVideoControls: true }
let erase: (() => void) | undefined

/** The one floating window, which stays over the page while the user moves between rooms. */
export const popout = {
  /** The open window, or null. Reactive. */
  get context() {
    return shown.get()
  },

  /** Runs at every `close`, until the next `open` replaces it or its owner sets it to null. */
  onCloseCallback: null as (() => void) | null,

  open(config: PopoutConfig = {}) {
    popout.close()
    callbacks.add('afterLogoutCleanUp', popout.close, callbacks.priority.MEDIUM, 'popout-close-after-logout-cleanup')
    controls = config.data ?? controls
    popout.onCloseCallback = config.onCloseCallback ?? null
    const state = new WindowState(config, controls, popout.close)
    shown.set(state)
    erase = nonreactive(() => drawAtEnd('popout', { state }))
  },

  close() {
    const eraseWindow = erase
    erase = undefined
    eraseWindow?.()
    shown.set(null)
    popout.onCloseCallback?.()
  },
}
