import { embedder, isDesktop, phoneShell } from '../platform/host'

/** Whether the client runs in a frame of a platform page. Elsewhere, a link with this mark would end the login. */
export const IS_VYLO_WIDGET = embedder !== window && Boolean(new URLSearchParams(location.search).get('isVyloWidget'))

const isDesktopShell = /\b(Electron|Vylo)\//i.test(navigator.userAgent)

/** Whether the client runs in a plain browser. */
export const isWeb = !phoneShell && !isDesktopShell && !IS_VYLO_WIDGET

/** Whether customers get the customer application here in place of the full interface. */
export const hasCustomerApp = Boolean(phoneShell) || IS_VYLO_WIDGET || !isDesktop
