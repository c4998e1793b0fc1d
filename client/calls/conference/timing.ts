/** How long a room's conference counts as running after a renewal, in ms. */
export const TIMEOUT = 30_000
/** Between two renewals by one client. */
export const HEARTBEAT = TIMEOUT / 3
/** A client skips its renewal if anybody has renewed less than this long ago. */
export const DEBOUNCE = HEARTBEAT / 2
