import { onCleanup } from 'solid-js'
import type { MessageRecord } from '../../foundation/data/records'
import { afterFlush, autorun, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { whenDrawn } from '../../platform/templates'
import { createDrawnWindow } from './drawnWindow'

/** Closer to the end than this counts as being there. */
const nearly = 100

interface Source {
  /** All that is loaded, sorted by time. Reactive, and cheap to read again. */
  messages(): MessageRecord[]
  /** Whether the newest messages are still to be loaded. */
  hasMoreNext?(): boolean
  /** Called while the reader is near the first or last loaded message. */
  loadEarlier?(): void
  loadLater?(): void
  /** Whether the list is out of sight, and so needs no further rows. */
  isHidden?(): boolean
  /** Opens at the first message, and follows new ones only once the reader has scrolled to the end. */
  startsAtTop?: boolean
}

const idOf = (row: HTMLElement | undefined) => row?.dataset.id

/**
 * Draws a window of a long list, and moves it as its reader expects: at the end it follows new messages, elsewhere
 * what is being read stays where it is, whatever comes or grows above it.
 */
export const createMessageList = (source: Source) => {
  const part = createDrawnWindow(source.messages, source.startsAtTop ? nonreactive(source.messages)[0] : undefined)
  const isAtEnd = new ReactiveVar(true)
  const top = new ReactiveVar<string | undefined>(undefined)
  const highlighted = new ReactiveVar<string | undefined>(undefined)
  const isReadingOn = new ReactiveVar(false)
  let list!: HTMLElement
  let rows!: HTMLElement
  /** Whether the reader is at the newest messages, and not further up. */
  let isFollowed = !source.startsAtTop
  let isTouched = false
  let hasMoved = false
  /** The id of a message to bring into sight once it is drawn. */
  let wanted: string | undefined
  let fading: ReturnType<typeof setTimeout> | undefined
  /** Where the list is known to stand: a scroll event that tells no more is none of the reader's. */
  let position = 0
  /** A list that had no measures may have lost its scroll offset, too. */
  let wasMeasured = false
  /** What the reader looks at, and how far below the upper edge it ends: above it a line of its own may come and go. */
  let anchor: { element: HTMLElement; offset: number } | undefined

  const distanceToEnd = () => list.scrollHeight - list.clientHeight - list.scrollTop
  const hasNewer = () => part.hasLater() || source.hasMoreNext?.() === true
  const rowOf = (id: string) => rows?.querySelector<HTMLElement>(`:scope > [data-id="${CSS.escape(id)}"]`)
  const topMessage = () => part.drawn().find(({ _id }) => _id === top.get())

  const endOf = (element: HTMLElement) => element.offsetTop + element.offsetHeight

  const firstInSight = () => {
    const elements = rows.children as HTMLCollectionOf<HTMLElement>
    let low = 0
    let high = elements.length - 1
    while (low < high) {
      const middle = (low + high) >> 1
      if (endOf(elements[middle]!) <= list.scrollTop) low = middle + 1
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

  const setFollowed = (follows: boolean) => {
    isFollowed = follows
    if (follows) part.follow()
    else part.pin()
  }

  const tell = () => {
    top.set(idOf(firstInSight()))
    isAtEnd.set(distanceToEnd() <= 1 && !hasNewer())
  }

  /** Stays a screen ahead of the reader: first with what is loaded, then with the next page. */
  const extend = () => {
    if (source.isHidden?.()) return
    const isNearStart = list.scrollTop <= list.clientHeight
    const isNearEnd = distanceToEnd() <= list.clientHeight
    if (isNearStart && part.hasEarlier()) return part.earlier()
    if (isNearEnd && part.hasLater()) return part.later()
    if (isNearStart) source.loadEarlier?.()
    if (isNearEnd) source.loadLater?.()
  }

  const center = (element: HTMLElement) => {
    moveTo(element.offsetTop - (list.clientHeight - element.offsetHeight) / 2)
    setFollowed(distanceToEnd() <= 1 && !hasNewer())
    hold(element)
    highlighted.set(idOf(element))
    clearTimeout(fading)
    fading = setTimeout(() => highlighted.set(undefined), 500)
  }

  /** Takes note that the reader has scrolled, by so many pixels downwards. */
  const noteScroll = (distance: number) => {
    hasMoved = true
    setFollowed(distanceToEnd() <= nearly && !hasNewer())
    if (distance < 0 || position < nearly) isReadingOn.set(false)
    else if (!isFollowed) isReadingOn.set(true)
    hold(firstInSight())
  }

  /** How far the reader has scrolled since the last scroll event: that comes only with the next frame. */
  const unreportedScroll = () => {
    const distance = list.scrollTop - position
    const hasShrunk = distance < 0 && distanceToEnd() <= 1
    return wasMeasured && !hasShrunk ? distance : 0
  }

  /** Puts the reader to what they want to see, or else back to where they were. */
  const settle = () =>
    nonreactive(() => {
      if (!rows) return
      const scrolled = unreportedScroll()
      // A page out of sight may have no measures.
      wasMeasured = list.clientHeight > 0
      if (!wasMeasured) return
      const row = wanted && rowOf(wanted)
      // Under a finger the list stays where it is held.
      const isFollowing = isFollowed && !isTouched && !wanted
      if (row) {
        wanted = undefined
        center(row)
      } else if (wanted) return
      else if (anchor?.element.isConnected && !isFollowing) {
        moveTo(endOf(anchor.element) - anchor.offset + scrolled)
        if (scrolled) noteScroll(scrolled)
      } else {
        if (isFollowing) moveTo(list.scrollHeight)
        hold(firstInSight())
      }
      tell()
      extend()
    })

  const onScroll = () => {
    const before = position
    position = list.scrollTop
    if (position === before) return
    noteScroll(position - before)
    tell()
    extend()
  }

  const onTouchStart = () => {
    isTouched = true
    hasMoved = false
  }

  const onTouchEnd = () => {
    isTouched = false
    // Whoever has moved the list may have given it a swing, too.
    if (!hasMoved) settle()
  }

  /** Leads to the middle of a message, and highlights it. Does nothing unless the message is loaded. */
  const show = (id: string) =>
    nonreactive(() => {
      const message = source.messages().findLast(({ _id }) => _id === id)
      if (!message) return
      wanted = id
      if (part.drawn().includes(message)) part.pin()
      else part.narrowTo(message)
      afterFlush(settle)
    })

  // Equal changes at both ends leave the list as high as it was.
  autorun(() => {
    const drawn = part.drawn()
    if (!drawn.some(({ _id }) => _id === wanted)) wanted = undefined
    afterFlush(settle)
  })

  return {
    /** The messages to draw. */
    drawn: part.drawn,
    /** Whether loaded messages stand before or after those. */
    hasEarlier: part.hasEarlier,
    hasLater: part.hasLater,
    /** Whether the newest message is in sight. */
    isAtEnd: () => isAtEnd.get(),
    /** Whether the reader goes towards newer messages, and looks for nothing above them. */
    isReadingOn: () => isReadingOn.get(),
    /** The first message in sight. */
    top: topMessage,
    /** The id of a message to which somebody has just been led. */
    highlighted: () => highlighted.get(),
    element: () => list as HTMLElement | undefined,

    settle,
    show,

    /** Scrolls no further than it takes to see a message. */
    reveal(id: string) {
      const row = rowOf(id)
      if (row) row.scrollIntoView({ block: 'nearest' })
      else show(id)
    },

    /** Goes to the last loaded message, however far up the reader is, and follows from there. */
    sendToBottom: () =>
      nonreactive(() => {
        wanted = undefined
        setFollowed(true)
        afterFlush(settle)
      }),

    /** Drops all rows but those near the reader: the fewer a hidden list has, the sooner it is back on the screen. */
    rest: () => nonreactive(() => part.narrowTo(isFollowed ? undefined : topMessage())),

    /** Takes the element that scrolls, whose only list holds the messages. */
    attach(element: HTMLElement) {
      list = element
      element.addEventListener('scroll', onScroll)
      element.addEventListener('touchstart', onTouchStart, { passive: true })
      element.addEventListener('touchend', onTouchEnd)
      element.addEventListener('touchcancel', onTouchEnd)
      const sizes = new ResizeObserver(settle)
      onCleanup(() => sizes.disconnect())
      whenDrawn(() => {
        rows = element.querySelector('ul')!
        sizes.observe(element)
        sizes.observe(rows, { box: 'border-box' })
        settle()
      })
    },
  }
}
