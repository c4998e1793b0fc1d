import { createContext, type JSX, onCleanup, useContext } from 'solid-js'
import { template, whenDrawn, within } from '../../platform/templates'
import { debounce } from '../../platform/timing'
import { TableRow } from './TableRow'

interface Callbacks {
  /** A click on a `Row`. */
  // biome-ignore lint/suspicious/noExplicitAny: what the caller's rows show
  onItemClick?: (item: any) => void
  /** Called with the scrolling element once scrolling has stopped. */
  onScroll?: (area: HTMLElement) => void
  /** Called with the same element, at first and on every resize. */
  onResize?: (area: HTMLElement) => void
  /** Called with the `data-sort` of a clicked element that has the class "js-sort". */
  onSort?: (key: string) => void
}

const Choose = createContext<(item: unknown) => void>()

/** A table that scrolls in a frame of its own. Its head and body are the caller's; for a pager, see `PagedTable`. */
export const Table = template('table', {
  setup: (data: Callbacks & { fixed?: boolean; children: JSX.Element }, instance) => {
    const sizes = new ResizeObserver(() => data.onResize?.(instance.element!))
    whenDrawn(() => sizes.observe(instance.element!))
    onCleanup(() => sizes.disconnect())
    return {
      scroll: debounce(() => data.onScroll?.(instance.element!), 300),
      sort: within('.js-sort', (_, { dataset }) => data.onSort?.(dataset.sort!)),
    }
  },
  view: ({ scroll, sort }, data) => (
    <div class="table-scroll" onScroll={scroll} onClick={sort}>
      <table class="pn-table" classList={{ 'pn-table--fixed': data.fixed }}>
        <Choose.Provider value={data.onItemClick}>{data.children}</Choose.Provider>
      </table>
    </div>
  ),
})

/** A row that can be chosen, with the cells that show it. */
export const Row = (props: { item: unknown; children: JSX.Element }) => {
  const choose = useContext(Choose)
  return <TableRow onChoose={choose && (() => choose(props.item))}>{props.children}</TableRow>
}
