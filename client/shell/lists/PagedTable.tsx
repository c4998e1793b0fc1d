import { ListFrame, type ListProps, rowsOf } from './ListFrame'
import { Table, type TableProps } from './Table'

/** The rows of a pager as a table. */
export const PagedTable = <Row extends { _id: string }, SortKey extends string>(
  props: ListProps<Row> & TableProps<Row, SortKey>,
) => (
  <ListFrame of={props}>
    <Table
      label={props.label}
      rows={rowsOf(props)}
      by="_id"
      columns={props.columns}
      sort={props.sort}
      onChoose={props.onChoose}
      chosen={props.chosen}
    />
  </ListFrame>
)
