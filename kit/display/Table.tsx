/*
 * Builds the parts of a table out of boxes. The head marks its content through a context, and a
 * cell reads it to become a `th` or a `td`, so the same cell component serves in head, body and
 * foot.
 */
import { createContext, splitProps, useContext } from 'solid-js'
import { Box } from '../box/Box'
import type { BoxProps, BoxPropsWith } from '../box/props'

const InHead = createContext(false)

/**
 * Solid creates the children only when they are read, which happens inside the provider, so the
 * cells find the value there.
 */
export const TableHead = (props: BoxProps) => (
  <InHead.Provider value={true}>
    <Box is="thead" componentClassName="pnx-table__head" {...props} />
  </InHead.Provider>
)

export const TableBody = Box.extend('pnx-table__body', 'tbody')
export const TableFoot = Box.extend('pnx-table__foot', 'tfoot')
export const TableRow = Box.extend('pnx-table__row', 'tr')

export const TableCell = (props: BoxPropsWith<{ align?: 'start' | 'center' | 'end' | 'justify' }>) => {
  const [own, rest] = splitProps(props, ['align'])
  const inHead = useContext(InHead)
  const tag = inHead ? 'th' : 'td'
  return (
    <Box
      is={tag}
      componentClassName="pnx-table__cell"
      textStyle="paragraph"
      textColor="default"
      mod-align={own.align}
      mod-header={inHead}
      {...rest}
    />
  )
}

/**
 * The props go to the `table`, not to the wrapper around it.
 */
export const Table = (props: BoxPropsWith<{ fixed?: boolean }>) => {
  const [own, rest] = splitProps(props, ['fixed'])
  return (
    <Box componentClassName="pnx-table__wrapper">
      <Box is="table" componentClassName="pnx-table" mod-fixed={own.fixed} {...rest} />
    </Box>
  )
}

Table.Head = TableHead
Table.Body = TableBody
Table.Foot = TableFoot
Table.Row = TableRow
Table.Cell = TableCell
