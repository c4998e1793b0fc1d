/**
 * Works out the offsets of an element fixed beside its anchor, measured in the view. `place`
 * splits a placement into two words and joins the `top` from the first with the `left` or `right`
 * from the second.
 */
type Vertical = 'top' | 'center' | 'bottom'
export type Placement = Vertical | `${Vertical} ${'left' | 'center' | 'right' | 'start'}`

interface Extent {
  width: number
  height: number
}

/**
 * 'top' stops at the upper edge of the view and 'bottom' at the lower one; 'center' isn't held
 * back.
 */
const vertical = (word: string, anchor: DOMRect, { height }: Extent, view: Extent) => {
  if (word === 'top') return { top: Math.max(anchor.top - height, 0) }
  if (word === 'center') return { top: anchor.top + anchor.height / 2 - height / 2 }
  return { top: Math.min(anchor.bottom, view.height - height) }
}

/**
 * With a view 500 wide, an anchor ending at 440 and a width of 100, 'right' would reach 540, so
 * the element is put against the right edge.
 */
const horizontal = (word: string, anchor: DOMRect, { width }: Extent, view: Extent) => {
  if (word === 'right') return anchor.right + width > view.width ? { right: 0 } : { left: anchor.right }
  if (word === 'left') return { left: Math.max(anchor.left - width, 0) }
  if (word === 'center') return { left: Math.max(anchor.left + anchor.width / 2 - width / 2, 0) }
  return { left: anchor.left }
}

/** Returns where in the view an element of the given extent stands beside its anchor. */
export const place = (placement: Placement, anchor: DOMRect, extent: Extent, view: Extent) => {
  // A single word stands to the right: 'center' means 'center right'.
  const [first, second = 'right'] = placement.split(' ')
  return { ...vertical(first, anchor, extent, view), ...horizontal(second, anchor, extent, view) }
}
