/*
 * Turns the blocks of an article into elements. Neighbouring list items are first grouped, then
 * each group is drawn as a list, a picture or a single text element. Text is cut by `runsOf` into
 * runs that carry their styles and perhaps an address, and each run is drawn on its own. Text goes
 * in as text nodes, so tags inside it stay visible characters.
 */
import { For, type JSX, Show } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { safeAddress } from '../../../platform/markup'
import type { Block, ContentState, Entity } from './records'
import { type Run, runsOf } from './textRuns'

/** The article's title is the heading above them all. */
const blockTags = new Map([
  ['header-one', 'h3'],
  ['header-two', 'h3'],
  ['header-three', 'h4'],
  ['header-four', 'h4'],
  ['header-five', 'h4'],
  ['header-six', 'h4'],
  ['blockquote', 'blockquote'],
  ['code-block', 'pre'],
])

const listTags = new Map([
  ['unordered-list-item', 'ul'],
  ['ordered-list-item', 'ol'],
])

/**
 * The order sets the nesting: the first style is the innermost, so a bold and italic run is a `b`
 * inside an `i`.
 */
const styleTags = Object.entries({ BOLD: 'b', ITALIC: 'i', UNDERLINE: 'u', STRIKETHROUGH: 's', CODE: 'code' })

const drawRun = ({ text, styles, url }: Run) => {
  const styled = styleTags
    .filter(([style]) => styles.includes(style))
    .reduce<JSX.Element>((inner, [, tag]) => <Dynamic component={tag}>{inner}</Dynamic>, text)
  // Text whose address is missing or not accepted is kept, only without the link.
  if (!safeAddress(url)) return styled
  return (
    <a href={url} title={url} target="_blank" rel="noopener noreferrer">
      {styled}
    </a>
  )
}

/**
 * Draws nothing unless the source is accepted. A width is taken as a percentage, so "40" gives
 * 40%.
 */
const Picture = (props: { of: Entity['data'] }) => (
  <Show when={safeAddress(props.of?.src)}>
    {(source) => (
      <img
        src={source()}
        alt={props.of?.alt ?? ''}
        loading="lazy"
        data-alignment={props.of?.alignment}
        style={{ 'inline-size': props.of?.width ? `${Number(props.of.width)}%` : undefined }}
      />
    )}
  </Show>
)

/** The items of a list stay together; every other block stands alone. */
const grouped = (blocks: Block[]) => {
  const groups: Block[][] = []
  for (const block of blocks) {
    const last = groups.at(-1)
    // Only a direct neighbour of the same type joins. Two ordered items, an unknown block and an
    // unordered item make three groups, the first with two blocks.
    if (listTags.has(block.type) && last?.[0].type === block.type) last.push(block)
    else groups.push([block])
  }
  return groups
}

/** Draws the body of an article, for reading only. */
export const RichText = (props: { content: ContentState }) => {
  const drawText = (block: Block) => <For each={runsOf(block, props.content.entityMap)}>{drawRun}</For>

  const drawGroup = (blocks: Block[]) => {
    // A group holds at least one block, and more than one only when it is a list, so the first
    // block speaks for the group.
    const [{ type, entityRanges }] = blocks
    if (type === 'atomic') {
      // An atomic block is drawn from the entity of its first range alone, and its text is
      // ignored. If that entity isn't an image, nothing appears.
      const entity = props.content.entityMap?.[entityRanges?.[0]?.key ?? '']
      return entity?.type.toUpperCase() === 'IMAGE' && <Picture of={entity.data} />
    }
    // Types that have no tag of their own become paragraphs.
    if (!listTags.has(type)) return <Dynamic component={blockTags.get(type) ?? 'p'}>{drawText(blocks[0])}</Dynamic>
    // Depth is shown by a margin and not by nested lists: an item of depth 2 is moved in by 2em.
    return (
      <Dynamic component={listTags.get(type)}>
        <For each={blocks}>
          {(item) => <li style={{ 'margin-inline-start': `${item.depth ?? 0}em` }}>{drawText(item)}</li>}
        </For>
      </Dynamic>
    )
  }

  return <For each={grouped(props.content.blocks)}>{drawGroup}</For>
}
