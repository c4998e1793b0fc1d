/*
 * Draws a placeholder `span` in one of two variants, text unless told otherwise, sized by an
 * inline style.
 */
import { splitProps } from 'solid-js'
import { Box } from '../box/Box'
import type { BoxPropsWith } from '../box/props'

type SkeletonProps = BoxPropsWith<{ variant?: 'text' | 'rect'; width?: number | string; height?: number | string }>

/** A bar that stands for what is still loading. */
export const Skeleton = (props: SkeletonProps) => {
  const [own, rest] = splitProps(props, ['variant', 'width', 'height'])
  // A `style` from the caller comes later and replaces this one whole, width and height included.
  return (
    <Box
      is="span"
      componentClassName="pnx-skeleton"
      mod-text={(own.variant ?? 'text') === 'text'}
      mod-rect={own.variant === 'rect'}
      style={{ width: own.width, height: own.height }}
      {...rest}
    />
  )
}
