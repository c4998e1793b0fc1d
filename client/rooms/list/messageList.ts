import { createMemo, onCleanup } from 'solid-js'
import type { MessageRecord } from '../../foundation/data/records'
import { afterFlush, autorun, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { whenDrawn } from '../../platform/templates'
import { isField } from '../../shell/overlays/writing'
import { createDrawnWindow } from './drawnWindow'

/** Within this many px of the end, the list counts as scrolled to the end. */
const edgeThreshold = 100

interface Source {
  /** All loaded messages, sorted by time. Reactive and cheap to call. */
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
 * Renders a window of a long list and manages its scrolling. At the end it follows new messages; elsewhere it keeps the
 * visible messages in place when content above them changes.
 */
export const createMessageList = (source: Source) => {
  const part = createDrawnWindow(source.messages, source.startsAtTop ? nonreactive(source.messages)[0] : undefined)
  const isAtEnd = new ReactiveVar(true)
  const top = new ReactiveVar<string | undefined>(undefined)
  const bottom = new ReactiveVar<string | undefined>(undefined)
  const highlighted = new ReactiveVar<string | undefined>(undefined)
  const isReadingOn = new ReactiveVar(false)
  let list!: HTMLElement
  let rows!: HTMLElement
  /** Whether the list sticks to the newest message. */
  let isFollowed = !source.startsAtTop
  /** Whether it was told to go there, wherever the user has scrolled. */
  let isSentToEnd = false
  let isTouched = false
  /** Whether anything has come since a finger last moved the list. */
  let isBehind = false
  let lifting: ReturnType<typeof setTimeout> | undefined
  /** The id of a message to scroll to once it is rendered. */
  let wanted: string | undefined
  let fading: ReturnType<typeof setTimeout> | undefined
  /** The last known scroll offset. A scroll event that reports the same offset did not come from the user. */
  let position = 0
  /**
   * Where the user had scrolled to before the rows changed. If the browser lays them out while some are still missing, as
   * WebKit does for a player, it moves the list.
   */
  let scrolledTo: number | undefined
  /** A list without layout may also have lost its scroll offset. */
  let wasMeasured = false
  /** How far the end was when the list last looked. */
  let lastDistanceToEnd = 0
  /** What was in sight, and how far down the view it ended. The first that remains is the scroll anchor. */
  let anchors: { element: HTMLElement; offset: number }[] = []

  const distanceToEnd = () => list.scrollHeight - list.clientHeight - list.scrollTop
  const hasNewer = () => part.hasLater() || source.hasMoreNext?.() === true
  const rowOf = (id: string) => rows?.querySelector<HTMLElement>(`:scope > [data-id="${CSS.escape(id)}"]`)
  const drawnAt = (place: typeof top) => part.drawn().find(({ _id }) => _id === place.get())
  const topMessage = () => drawnAt(top)

  const endOf = (element: Element) =>
    element.getBoundingClientRect().bottom - list.getBoundingClientRect().top + list.scrollTop

  const firstInSight = () => {
    const elements = rows.children as HTMLCollectionOf<HTMLElement>
    let low = 0
    let high = elements.length - 1
    while (low < high) {
      const middle = (low + high) >> 1
      if (endOf(elements[middle]!) <= list.scrollTop) low = middle + 1
      else high = middle
    }
    // Never anchor to the loading row: older messages are inserted below it.
    return elements[low]?.matches('.message') ? elements[low] : elements[low + 1]
  }

  /** The last that shows whole, or what fills the view. */
  const lastInSight = (first: HTMLElement | undefined) => {
    const end = list.scrollTop + list.clientHeight + 1
    let last = first
    for (let row = first; row && endOf(row) <= end; row = row.nextElementSibling as HTMLElement) last = row
    return last
  }

  const moveTo = (offset: number) => {
    const end = list.scrollHeight - list.clientHeight
    // Even the same value would end a fling, or the bounce of a list that is pulled past its end.
    if (Math.abs(Math.min(offset, end) - Math.min(list.scrollTop, end)) >= 1) list.scrollTop = offset
    position = list.scrollTop
  }

  const hold = (first = firstInSight()) => {
    position = list.scrollTop
    anchors = []
    for (let row: Element | null | undefined = first; row?.matches('.message'); row = row.nextElementSibling) {
      // A message grows below its text, and above it a separator or the sender may come and go.
      const text = row.querySelector('.body')
      const element = (text && endOf(text) > position ? text : row) as HTMLElement
      const offset = endOf(element) - position
      anchors.push({ element, offset })
      if (offset > list.clientHeight) break
    }
  }

  /** Follows the anchor to where it has moved. `scrolled` is how far the user has scrolled meanwhile. */
  const keepPlace = (scrolled = 0) => {
    // What is read from its top grows downwards.
    const staysAtTop = source.startsAtTop && position === 0 && top.get() === source.messages()[0]?._id
    const anchor = anchors.find(({ element }) => element.offsetParent)
    if (staysAtTop || !anchor) return hold()
    const offset = endOf(anchor.element) - anchor.offset + scrolled
    moveTo(offset)
    const missing = offset - position
    // Rows that are still to be drawn make room for it.
    if (Math.abs(missing) < 1 || (missing < 0 ? part.hasEarlier() : part.hasLater())) return
    // The list has become too short. What shows its end now follows it.
    if (missing > 0) setFollowed(!hasNewer())
    hold()
  }

  const setFollowed = (follows: boolean) => {
    isFollowed = follows
    if (follows) part.follow()
    else part.pin()
  }

  /** Tells what is in sight, and renders a screen ahead of it: first from loaded messages, then from the next page. */
  const tell = () => {
    lastDistanceToEnd = distanceToEnd()
    const first = firstInSight()
    top.set(idOf(first))
    bottom.set(idOf(lastInSight(first)))
    isAtEnd.set(lastDistanceToEnd <= 1 && !hasNewer())
    if (source.isHidden?.()) return
    const isNearStart = list.scrollTop <= list.clientHeight
    const isNearEnd = lastDistanceToEnd <= list.clientHeight
    if (isNearStart && part.hasEarlier()) return part.earlier()
    if (isNearEnd && part.hasLater()) return part.later()
    if (isNearStart) source.loadEarlier?.()
    if (isNearEnd) source.loadLater?.()
  }

  /** For those who go on by keys, or hear the page: unless they write, or have turned to a menu, a dialog or the sidebar. */
  const takeFocusAlong = (element: HTMLElement) => {
    const focused = document.activeElement!
    const isHere = focused.contains(list) || list.closest('main')?.contains(focused)
    if (isHere && !isField(focused)) element.focus({ preventScroll: true })
  }

  const center = (element: HTMLElement) => {
    moveTo(element.offsetTop - (list.clientHeight - element.offsetHeight) / 2)
    setFollowed(distanceToEnd() <= 1 && !hasNewer())
    hold(element)
    takeFocusAlong(element)
    highlighted.set(idOf(element))
    clearTimeout(fading)
    fading = setTimeout(() => highlighted.set(undefined), 500)
  }

  /** Records a scroll by the user. `distance` is in px, positive downwards. */
  const noteScroll = (distance: number) => {
    isBehind = false
    // A list that has shrunk and grown again may only seem scrolled. Near the end, nobody needs an anchor.
    if (!isFollowed || distanceToEnd() > edgeThreshold) keepPlace(distance)
    // What has just grown below the view doesn't count.
    setFollowed(Math.min(distanceToEnd(), lastDistanceToEnd - distance) <= edgeThreshold && !hasNewer())
    if (distance < 0 || position < edgeThreshold) isReadingOn.set(false)
    else if (!isFollowed) isReadingOn.set(true)
    hold()
  }

  /** How far the user has scrolled since the list last looked. Their scroll event only fires on the next frame. */
  const unreportedScroll = () => {
    const distance = (scrolledTo ?? list.scrollTop) - position
    const hasShrunk = distance < 0 && distanceToEnd() <= 1
    return wasMeasured && !hasShrunk ? distance : 0
  }

  /** Scrolls to the requested position, or else restores the previous one. */
  const settle = () =>
    nonreactive(() => {
      if (!rows) return
      const scrolled = unreportedScroll()
      scrolledTo = undefined
      // A hidden page may have no layout.
      wasMeasured = list.clientHeight > 0
      if (!wasMeasured) return
      const row = wanted && rowOf(wanted)
      if (row) {
        wanted = undefined
        center(row)
      } else if (wanted) return
      else {
        // First, or whoever has just scrolled away would be taken back to the end.
        if (scrolled && !isSentToEnd) noteScroll(scrolled)
        // Don't scroll while the user is touching the list.
        if (isFollowed && !isTouched) {
          moveTo(list.scrollHeight)
          hold()
        } else if (!scrolled) keepPlace()
        isBehind = isTouched
      }
      isSentToEnd = false
      tell()
    })

  const onScroll = () => {
    const distance = unreportedScroll()
    if (!distance) return
    noteScroll(distance)
    tell()
  }

  const onTouchEnd = () => {
    // The click comes only after the release, and was aimed at what shows now.
    lifting = setTimeout(() => {
      isTouched = false
      // After a drag, scrolling the list would cancel its momentum.
      if (isBehind) settle()
    }, 300)
  }

  const onTouchStart = ({ target }: TouchEvent) => {
    clearTimeout(lifting)
    isTouched = true
    // What is touched may be redrawn meanwhile, and then only it is told.
    for (const end of ['touchend', 'touchcancel']) target!.addEventListener(end, onTouchEnd, { once: true })
  }

  /** Centres and highlights a message. Does nothing unless the message is loaded. */
  const show = (id: string) =>
    nonreactive(() => {
      const message = source.messages().findLast(({ _id }) => _id === id)
      if (!message) return
      wanted = id
      if (part.drawn().includes(message)) part.pin()
      else part.narrowTo(message)
      afterFlush(settle)
    })

  // Runs before anything is drawn.
  createMemo(() => {
    part.drawn()
    scrolledTo ??= list?.scrollTop
  })

  // Equal changes at both ends leave the height unchanged, so no resize is reported.
  autorun(() => {
    const drawn = part.drawn()
    if (!drawn.some(({ _id }) => _id === wanted)) wanted = undefined
    afterFlush(settle)
  })

  return {
    /** The messages to draw. */
    drawn: part.drawn,
    /** Whether there are loaded messages before or after the drawn ones. */
    hasEarlier: part.hasEarlier,
    hasLater: part.hasLater,
    /** Whether the newest message is in sight. */
    isAtEnd: () => isAtEnd.get(),
    /** Whether the user is scrolling towards newer messages. */
    isReadingOn: () => isReadingOn.get(),
    /** The first message in sight. */
    top: topMessage,
    /** The last message that shows whole. */
    bottom: () => drawnAt(bottom),
    /** The id of the message that was just jumped to. */
    highlighted: () => highlighted.get(),
    element: () => list as HTMLElement | undefined,

    settle,
    show,

    /** Scrolls just enough to show a message. */
    reveal(id: string) {
      const row = rowOf(id)
      if (row) row.scrollIntoView({ block: 'nearest' })
      else show(id)
    },

    /** Scrolls to the last loaded message and follows new ones from there. */
    sendToBottom: () =>
      nonreactive(() => {
        wanted = undefined
        isSentToEnd = true
        setFollowed(true)
        afterFlush(settle)
      }),

    /** Drops all rows except those near the viewport, so that a hidden list is quick to show again. */
    rest: () => nonreactive(() => part.narrowTo(isFollowed ? undefined : topMessage())),

    /** Attaches to the scroll container, which must contain exactly one list: the messages. */
    attach(element: HTMLElement) {
      list = element
      element.addEventListener('scroll', onScroll)
      element.addEventListener('touchstart', onTouchStart, { passive: true })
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
