import { splitProps } from 'solid-js'
import { Box } from '../box/Box'
import type { BoxPropsWith } from '../box/props'

type ByBreakpoint<Value> = BoxPropsWith<Partial<Record<'xs' | 'sm' | 'md' | 'lg' | 'xl', Value>>>

const withBreakpoints =
  <Value,>(className: string) =>
  (props: ByBreakpoint<Value>) => {
    const [own, rest] = splitProps(props, ['xs', 'sm', 'md', 'lg', 'xl'])
    return (
      <Box
        componentClassName={className}
        mod-xs={own.xs}
        mod-sm={own.sm}
        mod-md={own.md}
        mod-lg={own.lg}
        mod-xl={own.xl}
        {...rest}
      />
    )
  }

/** Spans so many of the 4 (xs), 8 (sm, md) or 12 (lg, xl) columns. */
export const GridItem = withBreakpoints<number>('pnx-grid__item')

const Row = withBreakpoints<boolean>('pnx-grid')

/** A flag applies that breakpoint's columns at any width. */
export const Grid = (props: ByBreakpoint<boolean>) => (
  <Box componentClassName="pnx-grid__wrapper">
    <Row {...props} />
  </Box>
)

Grid.Item = GridItem
