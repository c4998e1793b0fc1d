import { Key } from '@solid-primitives/keyed'
import type { JSX } from 'solid-js'
import { ListFrame, type ListProps, rowsOf } from './ListFrame'

/** The rows of a pager, one below the other. The class "pn-row" gives a row the usual look. */
export const PagedList = <Row extends { _id: string }>(
  props: ListProps<Row> & { children: (row: () => Row) => JSX.Element },
) => (
  <ListFrame of={props}>
    <ul aria-label={props.label}>
      <Key each={rowsOf(props)} by="_id">
        {(row) => <li>{props.children(row)}</li>}
      </Key>
    </ul>
  </ListFrame>
)
