/*
 * Turns the blocks that an app describes into components, for a message or a dialog. A surface
 * checks its blocks, gives each a key and finds its component by type. Sections, rows of actions
 * and input blocks then find the components of their elements in the map for that position. A type
 * that has no entry is drawn as nothing, except in a context line, which shows the type as a word.
 * Blocks hand their ids down, since a control's report to the surface carries them.
 */
import { Button, Divider, Field } from '@parlonet/quenra'
import { type Component, createSignal, createUniqueId, For, Index, Show, useContext } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { afterFlush } from '../../platform/reactivity'
import { tabStops } from '../../shell/overlays/focus'
import './blocks.css'
import { checkBlocks } from './checks'
import { DatePicker, MultiStaticSelect, Overflow, PlainInput, StaticSelect, UIKitButton } from './controls'
import { Media, Thumbnail } from './images'
import { Keyed } from './Keyed'
import { BLOCK_CONTEXT, type ElementProps, kitContext } from './kitContext'
import { type Block, type BlockElement, BlockElementType, BlockType, isText } from './model'
import { plainText, TextBlock } from './texts'

type Table<Props extends object> = [type: string, component: Component<Props>][]

const choices: Table<ElementProps> = [
  [BlockElementType.STATIC_SELECT, StaticSelect],
  [BlockElementType.MULTI_STATIC_SELECT, MultiStaticSelect],
  [BlockElementType.DATE_PICKER, DatePicker],
]
/**
 * Buttons and overflow menus hold no value to submit, so the map for input blocks is built from
 * `choices` without them.
 */
const actions: Table<ElementProps> = [
  ...choices,
  [BlockElementType.BUTTON, UIKitButton],
  [BlockElementType.OVERFLOW_MENU, Overflow],
]

/** The elements that each position allows. */
const allowed = {
  [BLOCK_CONTEXT.ACTION]: new Map(actions),
  [BLOCK_CONTEXT.SECTION]: new Map([...actions, [BlockElementType.IMAGE, Thumbnail]]),
  [BLOCK_CONTEXT.FORM]: new Map([...choices, [BlockElementType.PLAIN_TEXT_INPUT, PlainInput]]),
}

/**
 * Serves both as the key within a row and as the condition for a fresh start: a new label keeps
 * the control, a new type or action id replaces it.
 */
const elementKey = ({ type, actionId }: BlockElement) => `${type} ${actionId}`

/** Another element in the same place starts afresh. */
const Element = (props: ElementProps & { context: keyof typeof allowed }) => (
  <Show when={elementKey(props.element)} keyed>
    {(_) => <Dynamic component={allowed[props.context].get(props.element.type)} {...props} />}
  </Show>
)

interface BlockProps {
  block: Block
}

/**
 * Spread before an element's own fields, these are defaults that the element can override; `Input`
 * spreads them last, so there the block's ids win.
 */
const idsOf = ({ blockId, appId }: Block) => ({ blockId, appId })

const Section = (props: BlockProps) => (
  <div class="app-blocks__section">
    <div class="app-blocks__text">
      <TextBlock text={props.block.text} />
      <div class="app-blocks__fields">
        <Index each={props.block.fields}>
          {(field) => (
            <div>
              <TextBlock text={field()} />
            </div>
          )}
        </Index>
      </div>
    </div>
    <Show when={props.block.accessory}>
      {(accessory) => <Element element={{ ...idsOf(props.block), ...accessory() }} context={BLOCK_CONTEXT.SECTION} />}
    </Show>
  </div>
)

const actionsAtFirst = 5

const Actions = (props: BlockProps) => {
  const elements = () => (props.block.elements ?? []) as BlockElement[]
  // Decided once, when the row is created: six elements show five and the button, five show no
  // button. An update that adds elements does not collapse a row that is open.
  const [collapsed, setCollapsed] = createSignal(elements().length > actionsAtFirst)
  let row!: HTMLDivElement
  /** The pressed button goes, so the first of the new controls takes the focus. */
  const showAll = () => {
    // Must be read before the signal changes, or the new controls would count as shown and none
    // would take the focus.
    const shown = new Set(tabStops(row))
    setCollapsed(false)
    afterFlush(() =>
      tabStops(row)
        .find((stop) => !shown.has(stop))
        ?.focus(),
    )
  }
  return (
    <div ref={row} class="app-blocks__actions">
      <Keyed each={collapsed() ? elements().slice(0, actionsAtFirst) : elements()} by={elementKey}>
        {(element) => <Element element={{ ...idsOf(props.block), ...element() }} context={BLOCK_CONTEXT.ACTION} />}
      </Keyed>
      <Show when={collapsed()}>
        <Button small ghost onClick={showAll}>
          Show more...
        </Button>
      </Show>
    </div>
  )
}

const ContextLine = (props: BlockProps) => (
  <div class="app-blocks__context">
    <For each={props.block.elements}>
      {(item) => {
        // Texts come first because they share the `type` field with elements; after this line
        // `item` can only be an element.
        if (isText(item)) return <span>{plainText(item)}</span>
        if (item.type === BlockElementType.IMAGE) return <Thumbnail element={item} context={BLOCK_CONTEXT.CONTEXT} />
        return <span>{item.type}</span>
      }}
    </For>
  </div>
)

const Input = (props: BlockProps) => {
  const surface = useContext(kitContext)
  // Ties the label to its control, and with the suffix "-error" it names the message below.
  const id = createUniqueId()
  const label = () => plainText(props.block.label)
  // The empty type stands in for a missing element and finds no component. The block's id has to
  // win, as the values of a dialog are also seeded under the id of the block.
  const element = () => ({ type: '', ...props.block.element, ...idsOf(props.block) })
  const error = () => surface.fieldError?.(element().actionId)
  return (
    <Field>
      <Show when={label()}>
        <Field.Label htmlFor={id}>{label()}</Field.Label>
      </Show>
      <Field.Row>
        <Element element={element()} context={BLOCK_CONTEXT.FORM} id={id} label={label()} />
      </Field.Row>
      <Show when={error()}>
        <Field.Error id={`${id}-error`} role="alert">
          {error()}
        </Field.Error>
      </Show>
    </Field>
  )
}

const messageBlocks: Table<BlockProps> = [
  [BlockType.SECTION, Section],
  [BlockType.DIVIDER, () => <Divider />],
  [BlockType.IMAGE, Media],
  [BlockType.ACTIONS, Actions],
  [BlockType.CONTEXT, ContextLine],
]

/** Block ids are often generated anew for each update, so a block goes by its first control where it has one. */
const blockKey = ({ type, blockId, element, accessory, elements }: Block) => {
  // A section whose accessory has the action id "go" gets the key "section go" whatever its block
  // id is. A divider, or a context line that begins with a text, falls back to the block id.
  const control = element ?? accessory ?? (elements?.[0] as BlockElement | undefined)
  return `${type} ${control?.actionId ?? blockId}`
}

const surfaceRenderer = (table: Table<BlockProps>) => {
  // A map has no inherited keys, so a block of the type "constructor" finds nothing, which a plain
  // object would not ensure.
  const components = new Map(table)
  return (props: { blocks: Block[] | undefined }) => (
    <div class="app-blocks">
      <Keyed each={checkBlocks(props.blocks)} by={blockKey}>
        {(block) => <Dynamic component={components.get(block().type)} block={block()} />}
      </Keyed>
    </div>
  )
}

export const UiKitMessage = surfaceRenderer(messageBlocks)
/**
 * Only a dialog keeps the values of fields, so input blocks are left out of messages.
 */
export const UiKitModal = surfaceRenderer([...messageBlocks, [BlockType.INPUT, Input]])
