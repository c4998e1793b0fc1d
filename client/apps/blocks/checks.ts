import {
  type Check,
  counted,
  countingAnew,
  listOf,
  record,
  title,
  whole,
  wholeText,
} from '../../foundation/data/checks'
import { type Block, type Interaction, isText } from './model'

const textObject = record([
  [title, 'type'],
  [wholeText, 'text'],
])

const option = record(
  [
    [wholeText, 'value'],
    [textObject, 'text'],
  ],
  ['value'],
)

const initialValue: Check = (value) => listOf(wholeText)(value) ?? wholeText(value || undefined)

const element = record(
  [
    [title, 'type', 'style', 'altText'],
    [wholeText, 'actionId', 'blockId', 'appId', 'value', 'groupId', 'imageUrl'],
    [textObject, 'text', 'placeholder'],
    [listOf(option), 'options'],
    [initialValue, 'initialValue'],
  ],
  ['type'],
)

const textOrElement: Check = (item) => (item && isText(item) ? textObject(item) : element(item))

const block = record(
  [
    [title, 'type', 'altText'],
    [wholeText, 'blockId', 'appId', 'imageUrl'],
    [textObject, 'text', 'label'],
    [listOf(counted(textObject)), 'fields'],
    [element, 'accessory', 'element'],
    [listOf(counted(textOrElement)), 'elements'],
  ],
  ['type'],
)

const list = countingAnew(listOf(counted(block)))

/** Apps send what they like. Returns what can be drawn of it, so that a bad block doesn't take the room with it. */
export const checkBlocks = (blocks: unknown) => (list(blocks) ?? []) as Block[]

/** The view passes as it is, since it goes back to the app unchanged. */
export const checkInteraction = record<Interaction>([
  [title, 'type'],
  [wholeText, 'appId', 'viewId', 'mid', 'triggerId'],
  [whole, 'view', 'errors'],
])
