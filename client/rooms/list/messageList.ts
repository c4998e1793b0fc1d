import { onCleanup } from 'solid-js'
import { afterFlush, autorun, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { whenDrawn } from '../../platform/templates'
import { RoomHistoryManager } from '../history/RoomHistoryManager'
import { RoomManager } from '../RoomManager'

/** Closer to the end than this counts as being there. */
const nearly = 100

/**
 * Moves a room's list as its reader expects: at the end it follows new messages, elsewhere what is being read stays
 * where it is, whatever comes or grows above it. Near either edge the next page is asked for.
 */
export const createMessageList = (rid: string) => {
  const history = RoomHistoryManager.getRoom(rid)
  const isAtEnd = new ReactiveVar(true)
  const top = new ReactiveVar<string | undefined>(undefined)
  const highlighted = new ReactiveVar<string | undefined>(undefined)
  const isReadingOn = new ReactiveVar(false)
  let list!: HTMLElement
  let rows!: HTMLElement
  let isTouched = false
  let hasMoved = false
  let fading: ReturnType<typeof setTimeout> | undefined
  /** Where the list is known to stand: a scroll event that tells no more is none of the reader's. */
  let position = 0
  /** What the reader looks at, and how far below the upper edge it ends: above it a line of its own may come and go. */
  let anchor: { element: HTMLElement; offset: number } | undefined

  const distanceToEnd = () => list.scrollHeight - list.clientHeight - list.scrollTop

  const endOf = (element: HTMLElement) => element.offsetTop + element.offsetHeight
  const isAbove = (element: HTMLElement) => endOf(element) <= list.scrollTop

  const firstInSight = () => {
    const elements = rows.children as HTMLCollectionOf<HTMLElement>
    let low = 0
    let high = elements.length - 1
    while (low < high) {
      const middle = (low + high) >> 1
      if (isAbove(elements[middle]!)) low = middle + 1
      else high = middle
    }
    // Older messages come in below the sign of their loading.
    return elements[low]?.matches('.message') ? elements[low] : elements[low + 1]
  }

  const moveTo = (offset: number) => {
    list.scrollTop = offset
    position = list.scrollTop
  }

  const hold = (element: HTMLElement | undefined) => {
    anchor = element && { element, offset: endOf(element) - list.scrollTop }
  }

  const tell = () => {
    top.set(firstInSight()?.id)
    isAtEnd.set(distanceToEnd() <= 1)
  }

  /** A page ahead of the reader. What has failed, they may ask for themselves. */
  const askForMore = () => {
    if (history.error.get() || RoomManager.shownRoom() !== rid) return
    if (history.hasMore.get() && list.scrollTop <= list.clientHeight) RoomHistoryManager.getMore(rid)
    else if (history.hasMoreNext.get() && distanceToEnd() <= list.clientHeight) RoomHistoryManager.getMoreNext(rid)
  }

  const show = (element: HTMLElement) => {
    moveTo(element.offsetTop - (list.clientHeight - element.offsetHeight) / 2)
    history.isFollowed = distanceToEnd() <= 1
    hold(element)
    highlighted.set(element.id)
    clearTimeout(fading)
    fading = setTimeout(() => highlighted.set(undefined), 500)
  }

  /** Puts the reader to what they want to see, or else back to where they were. */
  const settle = () =>
    nonreactive(() => {
      // A page out of sight may have no measures.
      if (!rows || !list.clientHeight) return
      const wanted = document.getElementById(history.wanted.get()?._id ?? '')
      history.wanted.set(undefined)
      // Under a finger the list stays where it is held.
      const isFollowing = history.isFollowed && !isTouched && !history.hasMoreNext.get()
      if (wanted && rows.contains(wanted)) show(wanted)
      else if (anchor?.element.isConnected && !isFollowing) moveTo(endOf(anchor.element) - anchor.offset)
      else {
        if (isFollowing) moveTo(list.scrollHeight)
        hold(firstInSight())
      }
      tell()
      askForMore()
    })

  return {
    /** Whether the newest message is in sight. */
    isAtEnd: () => isAtEnd.get(),
    /** Whether the reader goes towards newer messages, and looks for nothing above them. */
    isReadingOn: () => isReadingOn.get(),
    /** The id of the first message in sight. */
    top: () => top.get(),
    /** The id of a message to which somebody has just been led. */
    highlighted: () => highlighted.get(),
    element: () => list as HTMLElement | undefined,
    /** Whether a message begins above what is in sight. */
    isAbove: (id: string | undefined) => {
      const element = id === undefined ? null : document.getElementById(id)
      return element !== null && element.offsetTop < list.scrollTop
    },

    settle,
    /** Goes to where the talk goes on, however far up the reader is. */
    sendToBottom() {
      if (nonreactive(() => history.hasMoreNext.get())) history.recent()
      history.isFollowed = true
      settle()
    },

    /** Takes the element that scrolls, whose only list holds the messages. */
    attach(element: HTMLElement) {
      list = element
      const sizes = new ResizeObserver(settle)
      onCleanup(() => sizes.disconnect())
      whenDrawn(() => {
        rows = element.querySelector('ul')!
        sizes.observe(element)
        sizes.observe(rows, { box: 'border-box' })
        settle()
      })
      autorun(() => {
        if (history.wanted.get()) afterFlush(settle)
      })
    },

    onScroll() {
      const before = position
      position = list.scrollTop
      if (position === before) return
      hasMoved = true
      history.isFollowed = distanceToEnd() <= nearly
      if (position < before || position < nearly) isReadingOn.set(false)
      else if (!history.isFollowed) isReadingOn.set(true)
      hold(firstInSight())
      tell()
      nonreactive(askForMore)
    },
    onTouchStart() {
      isTouched = true
      hasMoved = false
    },
    onTouchEnd() {
      isTouched = false
      // Whoever has moved the list may have given it a swing, too.
      if (!hasMoved) settle()
    },
  }
}
