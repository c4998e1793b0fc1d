/**
 * Draws icons as a single SVG path each, on a grid of 24 by 24.
 */
const drawings = {
  bell: 'M6 9a6 6 0 0 1 12 0c0 6 2.5 8 2.5 8h-17S6 15 6 9M10 20.5a2.3 2.3 0 0 0 4 0',
  bellOff: 'M9 3.8A6 6 0 0 1 18 9c0 1.5.2 2.7.4 3.7M17 17H3.5S6 15 6 9q0-1.4.5-2.5M10 20.5a2.3 2.3 0 0 0 4 0M3 3l18 18',
  arrowDown: 'm6 9 6 6 6-6',
  newWindow: 'M14 4h6v6M20 4l-9 9M18 14v4a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2V8a2 2 0 0 1 2-2h4',
  chat: 'M6 4h12a3 3 0 0 1 3 3v8a3 3 0 0 1-3 3H8l-5 3.5V7a3 3 0 0 1 3-3M8 11h.1M12 11h.1M16 11h.1',
  close: 'M6 6l12 12M18 6 6 18',
  plus: 'M12 5v14M5 12h14',
  send: 'M21 12 4 4l3 8-3 8zM7 12h7',
  change: 'M8 3 4 7l4 4M4 7h16M16 21l4-4-4-4M20 17H4',
  remove: 'M4 7h16M9 7V4h6v3M6 7l1 13h10l1-13M10 11v5M14 11v5',
  finish: 'M9 20H6a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2h3M16 16l4-4-4-4M20 12H10',
  download: 'M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18M12 8v8M8.5 12.5 12 16l3.5-3.5',
  check: 'm5 12.5 4.5 4.5L19 7.5',
}

/**
 * Taken from the keys of the table, so a new drawing is at once a valid name, and a misspelt one
 * fails the type check.
 */
export type IconName = keyof typeof drawings

/**
 * Screen readers skip the drawing, so the control around it has to carry the name, as IconButton
 * does with its label.
 */
export const Icon = (props: { name: IconName }) => (
  <svg class={`icon icon--${props.name}`} viewBox="0 0 24 24" aria-hidden="true">
    <path d={drawings[props.name]} />
  </svg>
)
