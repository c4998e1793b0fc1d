/*
 * Makes headings and paragraphs, each with a skeleton that has the same class as the text it
 * stands for and holds bars instead of words.
 */
import { splitProps } from 'solid-js'
import { Box } from '../box/Box'
import type { BoxProps, BoxPropsWith } from '../box/props'
import { Skeleton } from './Skeleton'

type HeadingLevel = 1 | 2 | 3 | 4 | 5 | 6

/**
 * `level` changes only the tag: a `Headline` with level 3 is an `h3` that keeps the class
 * `pnx-headline`.
 */
const heading = (className: string, defaultLevel: HeadingLevel) => (props: BoxPropsWith<{ level?: HeadingLevel }>) => {
  const [own, rest] = splitProps(props, ['level'])
  return <Box is={`h${own.level ?? defaultLevel}`} componentClassName={className} {...rest} />
}

const headingSkeleton = (className: string) => (props: BoxProps) => (
  <Box componentClassName={className} {...props}>
    <Skeleton />
  </Box>
)

export const HeadlineSkeleton = headingSkeleton('pnx-headline')
export const Headline = Object.assign(heading('pnx-headline', 1), { Skeleton: HeadlineSkeleton })

export const SubtitleSkeleton = headingSkeleton('pnx-subtitle')
export const Subtitle = Object.assign(heading('pnx-subtitle', 2), { Skeleton: SubtitleSkeleton })

/**
 * These bars take the place of any children in the props; the last is shorter, like the end of a
 * paragraph.
 */
export const ParagraphSkeleton = (props: BoxProps) => (
  <Box componentClassName="pnx-paragraph" {...props}>
    <Skeleton />
    <Skeleton />
    <Skeleton width="80%" />
  </Box>
)
export const Paragraph = Object.assign(Box.extend('pnx-paragraph', 'p'), { Skeleton: ParagraphSkeleton })
