import { type Check, listOf, record, text } from '../../foundation/data/checks'
import { type Block, type Interaction, isText } from './model'

const textObject = record([[text, 'type text']])

const option = record(
  [
    [text, 'value'],
    [textObject, 'text'],
  ],
  ['value'],
)

const initialValue: Check = (value) => listOf(text)(value) ?? text(value || undefined)

const element = record(
  [
    [text, 'type actionId blockId appId value style groupId imageUrl altText'],
    [textObject, 'text placeholder'],
    [listOf(option), 'options'],
    [initialValue, 'initialValue'],
  ],
  ['type'],
)

const textOrElement: Check = (item) => (item && isText(item) ? textObject(item) : element(item))

const block = record(
  [
    [text, 'type blockId appId imageUrl altText'],
    [textObject, 'text label'],
    [listOf(textObject), 'fields'],
    [element, 'accessory element'],
    [listOf(textOrElement), 'elements'],
  ],
  ['type'],
)

/** Apps send what they like. Returns what can be drawn of it, so that a bad block doesn't take the room with it. */
export const checkBlocks = (blocks: unknown) => (listOf(block)(blocks) ?? []) as Block[]

/** The view passes as it is, since it goes back to the app unchanged. */
export const checkInteraction = record<Interaction>([[text, 'appId viewId mid']])
