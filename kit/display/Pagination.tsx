/*
 * Works out from an item count, an offset and a page size which pages there are and which one is
 * shown, and draws buttons for sizes and pages. One memo holds these numbers, and the labels, the
 * page list and the buttons read it. A click only reports to the caller; the display changes when
 * new props come back. Pages are counted from zero inside, and one is added for display.
 */
import { createMemo, For, type JSX, Show, splitProps } from 'solid-js'
import { Box } from '../box/Box'
import type { BoxProps, BoxPropsWith } from '../box/props'
import { Chevron } from './Icon'

const pageSizes = [25, 50, 100] as const
type PageSize = (typeof pageSizes)[number]

interface Summary {
  count: number
  pages: number
  current: number
  currentPage: number
  itemsPerPage: number
}

type PaginationProps = BoxPropsWith<{
  count: number
  /** The offset of the first item shown, not a page number. */
  current?: number
  itemsPerPage?: PageSize
  itemsPerPageLabel?: (summary: Summary) => JSX.Element
  showingResultsLabel?: (summary: Summary) => JSX.Element
  onSetItemsPerPage?: (itemsPerPage: PageSize) => void
  onSetCurrent?: (current: number) => void
}>

const gap = '⋯'

/**
 * Up to 7 pages are listed in full. Beyond that, a run of pages near the current one is joined to
 * the first and last page by gaps. Of 40 pages, index 35 is not above 40 - 5, so it gives 0, gap,
 * 34 to 36, gap, 39, shown as 1 ⋯ 35 36 37 ⋯ 40; index 36 gives the last five instead.
 */
const pageList = ({ pages, currentPage }: Summary): (number | typeof gap)[] => {
  const run = (first: number, length: number) => Array.from({ length }, (_, index) => first + index)
  if (pages <= 7) return run(0, pages)
  if (currentPage < 5) return [...run(0, 5), gap, pages - 1]
  if (currentPage > pages - 5) return [0, gap, ...run(pages - 5, 5)]
  return [0, gap, ...run(currentPage - 1, 3), gap, pages - 1]
}

/**
 * The last page may be short: offset 50 of 60 items ends at 60, not 75.
 */
const rangeText = ({ count, current, itemsPerPage }: Summary) =>
  `Showing results ${current + 1} - ${Math.min(current + itemsPerPage, count)} of ${count}`

const Caption = Box.extend('pnx-pagination__label', 'span')
const List = Box.extend('pnx-pagination__list', 'ol')
const Item = Box.extend('pnx-pagination__list-item', 'li')

/**
 * The props go to the button, not the list item, and a `componentClassName` among them replaces
 * the default class, as the arrows do.
 */
const ItemButton = (props: BoxProps) => (
  <Item>
    <Box is="button" componentClassName="pnx-pagination__link" {...props} />
  </Item>
)

/** Keeps no state: the caller passes the new offset and page size back. */
export const Pagination = (props: PaginationProps) => {
  const [own, rest] = splitProps(props, [
    'count',
    'current',
    'itemsPerPage',
    'itemsPerPageLabel',
    'showingResultsLabel',
    'onSetItemsPerPage',
    'onSetCurrent',
  ])
  const summary = createMemo((): Summary => {
    const { count, current = 0, itemsPerPage = 25 } = own
    // Rounding down accepts an offset inside a page: 55 with 25 per page is on page 2.
    const [pages, currentPage] = [Math.ceil(count / itemsPerPage), Math.floor(current / itemsPerPage)]
    return { count, pages, current, currentPage, itemsPerPage }
  })
  const page = () => summary().currentPage
  // A size above the count is not offered. A single size leaves no choice, so the left part is
  // then not drawn.
  const sizes = () => pageSizes.filter((size) => size <= own.count)
  // Reports the first offset of the page: page 1 of 25 items is 25. A change of page size does not
  // pass through here, so adjusting the offset is left to the caller.
  const goTo = (page: number) => own.onSetCurrent?.(page * summary().itemsPerPage)

  return (
    <Box is="nav" componentClassName="pnx-pagination" {...rest}>
      <Show when={sizes().length > 1}>
        <Box componentClassName="pnx-pagination__left">
          <Caption>{own.itemsPerPageLabel ? own.itemsPerPageLabel(summary()) : 'Items per page:'}</Caption>
          <List>
            <For each={sizes()}>
              {(size) => (
                <ItemButton disabled={size === summary().itemsPerPage} onClick={() => own.onSetItemsPerPage?.(size)}>
                  {size}
                </ItemButton>
              )}
            </For>
          </List>
        </Box>
      </Show>
      <Box componentClassName="pnx-pagination__right">
        <Caption>{(own.showingResultsLabel ?? rangeText)(summary())}</Caption>
        <List>
          <ItemButton
            componentClassName="pnx-pagination__back"
            aria-label="Previous page"
            disabled={page() === 0}
            onClick={() => goTo(page() - 1)}
          >
            <Chevron left size="16" />
          </ItemButton>
          <For each={pageList(summary())}>
            {(entry) =>
              entry === gap ? (
                <Item>{gap}</Item>
              ) : (
                <ItemButton disabled={entry === page()} onClick={() => goTo(entry)}>
                  {entry + 1}
                </ItemButton>
              )
            }
          </For>
          <ItemButton
            componentClassName="pnx-pagination__forward"
            aria-label="Next page"
            disabled={page() >= summary().pages - 1}
            onClick={() => goTo(page() + 1)}
          >
            <Chevron right size="16" />
          </ItemButton>
        </List>
      </Box>
    </Box>
  )
}
