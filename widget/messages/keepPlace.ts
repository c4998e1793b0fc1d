import { onCleanup } from 'solid-js'

/** On zoomed pages the offset is a fraction, and never fits exactly. */
const tolerance = 2

/**
 * Keeps a list at its end while the visitor is there, and otherwise keeps what they read in place when older messages
 * come in above. Calls `onTop` each time they reach the top.
 */
export const keepPlace = (list: HTMLElement, content: HTMLElement, onTop: () => void) => {
  let position: 'top' | 'bottom' | 'free' = 'bottom'
  let height = 0
  let anchor: { row: HTMLElement; offset: number } | undefined

  const rememberAnchor = () => {
    const row = content.querySelector<HTMLElement>('.message')
    anchor = row ? { row, offset: row.offsetTop } : undefined
  }

  const readPosition = () => {
    if (list.scrollHeight - list.scrollTop - list.clientHeight <= tolerance) return 'bottom'
    return list.scrollTop <= tolerance ? 'top' : 'free'
  }

  list.addEventListener('scroll', () => {
    // A hidden list has lost its offset, and one that has just grown has not followed yet: the visitor did neither.
    if (list.clientHeight === 0 || (position === 'bottom' && list.scrollHeight - list.clientHeight !== height)) return
    const before = position
    position = readPosition()
    if (position === 'top' && before !== 'top') onTop()
  })

  // Pictures that load late, a growing composer and the phone's keyboard all change sizes, as new messages do.
  const observer = new ResizeObserver(() => {
    if (list.clientHeight === 0) return
    height = list.scrollHeight - list.clientHeight
    if (height <= 0) position = 'bottom'
    if (position === 'bottom') list.scrollTop = list.scrollHeight
    else if (anchor?.row.isConnected) list.scrollTop += anchor.row.offsetTop - anchor.offset
    rememberAnchor()
  })
  observer.observe(list)
  observer.observe(content)
  onCleanup(() => observer.disconnect())

  /** Goes to the end, and stays there, once the list has grown. */
  return () => {
    position = 'bottom'
  }
}
