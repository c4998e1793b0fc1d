import { Key } from '@solid-primitives/keyed'
import { createMemo, Index, type JSX, Show } from 'solid-js'
import { Icon } from '../look/Icon'
import type { Sort } from './createSort'
import { ListFrame, type ListProps, rowsOf } from './ListFrame'
import { TableRow } from './TableRow'

export interface Column<Row, SortKey extends string = string> {
  label: string
  cell: (row: Row) => JSX.Element
  /** Makes the column sortable, under this key. */
  sortBy?: SortKey
  /** A CSS width. Columns without one share the rest. */
  width?: string
  /** Left out where the table is narrow. */
  secondary?: boolean
}

interface Props<Row extends { _id: string }, SortKey extends string> extends ListProps<Row> {
  /** `false` stands for a column that isn't shown now. */
  columns: (Column<NoInfer<Row>, NoInfer<SortKey>> | false | undefined)[]
  sort?: Sort<SortKey>
  onChoose?: (row: Row) => void
  /** The id of the row to mark, such as the one that a panel shows. */
  chosen?: string
}

/** The rows of a pager as a table whose head stays in view. */
export const PagedTable = <Row extends { _id: string }, SortKey extends string>(props: Props<Row, SortKey>) => {
  const columns = createMemo(() => props.columns.filter((column) => !!column))
  return (
    <ListFrame of={props}>
      <table class="pn-table pn-table--fixed" aria-label={props.label}>
        <thead>
          <tr>
            <Index each={columns()}>{(column) => <Heading column={column()} sort={props.sort} />}</Index>
          </tr>
        </thead>
        <tbody>
          <Key each={rowsOf(props)} by="_id">
            {(row) => (
              <TableRow
                chosen={row()._id === props.chosen}
                onChoose={props.onChoose && (() => props.onChoose?.(row()))}
              >
                <Index each={columns()}>
                  {(column) => (
                    <td classList={{ 'pn-table__secondary': column().secondary }}>{column().cell(row())}</td>
                  )}
                </Index>
              </TableRow>
            )}
          </Key>
        </tbody>
      </table>
    </ListFrame>
  )
}

const directions = { asc: 'ascending', desc: 'descending' } as const

/** The head of a column, which sorts the table if it has a key. */
export const Heading = <SortKey extends string>(props: {
  column: Omit<Column<never, SortKey>, 'cell'>
  sort?: Sort<SortKey>
}) => {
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
