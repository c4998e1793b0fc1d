import type { Block, ContentState, TextRange } from './records'

/** A stretch of text that looks the same throughout. */
export interface Run {
  text: string
  styles: string[]
  /** Unchecked, as the article gives it. */
  url?: string
}

/** Punctuation at its end belongs to the sentence. */
const bareAddress = /\b(?:https?:\/\/|www\.)[^\s<>"]*[^\s<>".,;:!?)]/gi

const lengthOf = (text: string) => [...text].length

const linksOf = ({ text, entityRanges = [] }: Block, entities: ContentState['entityMap']) => [
  ...entityRanges.flatMap((range) => {
    const entity = entities?.[range.key]
    return entity?.type === 'LINK' ? { ...range, url: entity.data?.url } : []
  }),
  ...Array.from(text.matchAll(bareAddress), ({ 0: address, index }) => ({
    offset: lengthOf(text.slice(0, index)),
    length: lengthOf(address),
    url: address.replace(/^www\./i, 'https://$&'),
  })),
]

/** Cuts a block's text wherever a style or a link begins or ends. */
export const runsOf = (block: Block, entities: ContentState['entityMap']): Run[] => {
  const characters = [...block.text]
  const styles = block.inlineStyleRanges ?? []
  const links = linksOf(block, entities)
  const edges = [...styles, ...links].flatMap(({ offset, length }) => [offset, offset + length])
  const starts = [...new Set([0, ...edges])].filter((at) => at >= 0 && at < characters.length).sort((a, b) => a - b)

  return starts.map((start, index) => {
    const covers = ({ offset, length }: TextRange) => offset <= start && start < offset + length
    return {
      text: characters.slice(start, starts[index + 1]).join(''),
      styles: styles.filter(covers).map(({ style }) => style),
      url: links.find(covers)?.url,
    }
  })
}
