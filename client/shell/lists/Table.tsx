import { Key } from '@solid-primitives/keyed'
import { createMemo, createUniqueId, Index, type JSX, mergeProps, Show } from 'solid-js'
import { Icon } from '../look/Icon'
import type { Sort } from './createSort'
import './table.css'

export interface Column<Row, SortKey extends string = string> {
  label: JSX.Element
  cell: (row: Row) => JSX.Element
  /** Makes the column sortable, under this key. */
  sortBy?: SortKey
  /** A CSS width. Columns without one share the rest. */
  width?: string
  /** Left out where the table is narrow. */
  secondary?: boolean
}

export interface TableProps<Row, SortKey extends string> {
  /** The name of the table for screen readers. */
  label: string
  /** `false` stands for a column that isn't shown now. */
  columns: (Column<NoInfer<Row>, NoInfer<SortKey>> | false | undefined)[]
  sort?: Sort<SortKey>
  /** A click or Enter on a row, except on a control inside it. */
  onChoose?: (row: Row) => void
  /** The id of the row to mark, such as the one that a panel shows. */
  chosen?: string
}

interface Props<Row, SortKey extends string> extends TableProps<Row, SortKey> {
  rows: Row[]
  /** The field that holds a row's id. */
  by: keyof Row
  /** Shown when there are no rows. */
  empty?: JSX.Element
}

/** A table whose head stays in view while its parent scrolls. For the rows of a pager, see `PagedTable`. */
export const Table = <Row extends object, SortKey extends string>(props: Props<Row, SortKey>) => {
  const columns = createMemo(() => props.columns.filter((column) => !!column))

  /** The column that names its row: the first with a title in words, not one of pictures. */
  const naming = () => columns().findIndex(({ label }) => typeof label === 'string')

  const drawRow = (row: () => Row) => {
    // Cells get a live view of the row, so that a control in them stays, and keeps the focus, when the row changes.
    const live = mergeProps(row) as Row
    const choose = ({ target }: UIEvent) => {
      if (!(target as Element).closest('a, button, input, label, select')) props.onChoose?.(row())
    }
    const id = createUniqueId()
    return (
      <tr
        aria-labelledby={props.onChoose && id}
        aria-current={row()[props.by] === props.chosen || undefined}
        tabIndex={props.onChoose && 0}
        onClick={choose}
        onKeyDown={(event) => event.key === 'Enter' && choose(event)}
      >
        <Index each={columns()}>
          {(column, index) => (
            <td id={index === naming() ? id : undefined} classList={{ 'pn-table__secondary': column().secondary }}>
              {column().cell(live)}
            </td>
          )}
        </Index>
      </tr>
    )
  }

  return (
    <div class="pn-table-frame">
      <table class="pn-table pn-table--fixed" aria-label={props.label}>
        <thead>
          <tr>
            <Index each={columns()}>{(column) => <Heading column={column()} sort={props.sort} />}</Index>
          </tr>
        </thead>
        <tbody>
          <Key each={props.rows} by={props.by}>
            {drawRow}
          </Key>
        </tbody>
      </table>
      <Show when={props.empty && props.rows.length === 0}>
        <div class="pn-empty" role="status">
          {props.empty}
        </div>
      </Show>
    </div>
  )
}

const directions = { asc: 'ascending', desc: 'descending' } as const

/** The head of a column, which sorts the table if it has a key. */
const Heading = <SortKey extends string>(props: { column: Column<never, SortKey>; sort?: Sort<SortKey> }) => {
  const direction = () => (props.sort?.by() === props.column.sortBy ? props.sort?.direction() : undefined)
  return (
    <th
      scope="col"
      classList={{ 'pn-table__secondary': props.column.secondary }}
      style={{ width: props.column.width }}
      aria-sort={direction() && directions[direction()!]}
    >
      <Show when={props.sort && props.column.sortBy} fallback={props.column.label}>
        <button type="button" class="pn-table__sort" onClick={() => props.sort?.toggle(props.column.sortBy!)}>
          {props.column.label}
          <Icon name={direction() === 'asc' ? 'sort-up' : 'sort-down'} />
        </button>
      </Show>
    </th>
  )
}
