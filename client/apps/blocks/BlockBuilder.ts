/*
 * Collects blocks in one private list, in the order in which they are added. The add methods end
 * in `addBlock`, which completes the block and stores it; the makers of controls end in
 * `newInteractiveElement`, and what they return still has to be put into a block.
 */
import { v1 as timeBasedId } from 'uuid'
import { type Block, type BlockElement, BlockElementType, BlockType, type TextObject, TextObjectType } from './model'

type BlockInfo = Partial<Block>
type ElementInfo = Partial<BlockElement>

/** Assembles an app's block list, and gives an id to each block and control that has none. */
export class BlockBuilder {
  readonly #appId: string
  readonly #blocks: Block[] = []

  constructor(appId: string) {
    this.#appId = appId
  }

  /**
   * `info` is spread last, so a type in it would win over the one given here.
   */
  addSectionBlock = (info: BlockInfo) => this.addBlock({ type: BlockType.SECTION, ...info })
  addImageBlock = (info: BlockInfo) => this.addBlock({ type: BlockType.IMAGE, ...info })
  addDividerBlock = () => this.addBlock({ type: BlockType.DIVIDER })
  addActionsBlock = (info: BlockInfo) => this.addBlock({ type: BlockType.ACTIONS, ...info })
  addContextBlock = (info: BlockInfo) => this.addBlock({ type: BlockType.CONTEXT, ...info })
  addInputBlock = (info: BlockInfo) => this.addBlock({ type: BlockType.INPUT, ...info })

  /**
   * The list itself, not a copy: later additions appear in it.
   */
  getBlocks = () => this.#blocks

  newPlainTextObject = (text: string, emoji = false): TextObject => ({ type: TextObjectType.PLAINTEXT, text, emoji })
  newMarkdownTextObject = (text: string): TextObject => ({ type: TextObjectType.MARKDOWN, text })

  newImageElement = (info: ElementInfo): BlockElement => ({ type: BlockElementType.IMAGE, ...info })
  newButtonElement = this.#control(BlockElementType.BUTTON)
  newOverflowMenuElement = this.#control(BlockElementType.OVERFLOW_MENU)
  newPlainTextInputElement = this.#control(BlockElementType.PLAIN_TEXT_INPUT)
  newStaticSelectElement = this.#control(BlockElementType.STATIC_SELECT)
  newMultiStaticElement = this.#control(BlockElementType.MULTI_STATIC_SELECT)

  /**
   * Changes the element passed in. An empty `actionId` counts as none.
   */
  newInteractiveElement(element: BlockElement) {
    element.actionId ||= timeBasedId()
    return element
  }

  /**
   * Changes the block passed in. Its `blockId` is kept if it has one, but its `appId` is always
   * overwritten.
   */
  addBlock(block: Block) {
    block.blockId ||= timeBasedId()
    block.appId = this.#appId
    this.#blocks.push(block)
    return this
  }

  #control(type: string) {
    return (info: ElementInfo) => this.newInteractiveElement({ type, ...info })
  }
}
