interface Size {
  width: number
  height: number
}

export interface Placement {
  /** The words "top", "left", "right" and "inverted" in any combination, such as "top-inverted". */
  direction?: string
  offsetVertical?: number
  offsetHorizontal?: number
}

/** The minimum gap between a menu and the window's edges. */
export const edge = 10

/** Positions a menu beside its target, always within the window. */
export const place = (
  menu: Size,
  target: DOMRect,
  window: Size,
  { direction = '', offsetVertical = 0, offsetHorizontal = 0 }: Placement,
  rtl: boolean,
) => {
  const above = direction.includes('top')
  const inverted = direction.includes('inverted')
  const toLeft = direction.includes('left') || (!direction.includes('right') && rtl !== inverted)
  const x = toLeft ? target.right : target.left
  const y = above ? target.top : target.bottom
  const down = above ? -offsetVertical : offsetVertical
  const aside = toLeft ? offsetHorizontal : -offsetHorizontal

  let top = above ? y - menu.height + down : y - target.height + down
  if (above && top < 0) top = edge + down
  if (top + menu.height > window.height) top = window.height - edge - menu.height - down

  const leftwards = x - menu.width + aside
  const rightwards = x + aside
  let left = toLeft ? leftwards : rightwards
  if (left + menu.width >= window.width) left = leftwards
  if (left <= 0) left = rightwards

  const within = (place: number, length: number, room: number) => Math.max(edge, Math.min(place, room - edge - length))
  return { top: within(top, menu.height, window.height), left: within(left, menu.width, window.width) }
}
