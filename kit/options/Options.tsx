import { type Component, createEffect, createMemo, For, on, splitProps } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { Box } from '../box/Box'
import { type BoxPropsWith, giveRef } from '../box/props'
import { useUniqueId } from '../hooks'
import { Margins } from '../layout/Margins'
import { Scrollable } from '../layout/Scrollable'
import { Tile } from '../surfaces/Tile'
import { Empty, Option, type OptionProps } from './Option'
import { type OptionEntry, swallow } from './useCursor'

export type OptionsProps<Value> = BoxPropsWith<{
  options: readonly OptionEntry<Value>[]
  cursor?: number
  onSelect?: (entry: OptionEntry<Value>) => void
  maxHeight?: string
  renderItem?: Component<OptionProps & { children?: string }>
  renderEmpty?: Component
  /** What a select was filtered by, for lists of the caller's own. */
  filter?: string
}>

/** Returns the element id of the entry under the cursor. Values come from outside, so ids go by position. */
export const activeOptionId = (listId: string, cursor: number | undefined, options: readonly unknown[]) =>
  cursor !== undefined && cursor in options ? `${listId}-${cursor}` : undefined

const keepCursorInView = (list: HTMLElement) => {
  const row = list.querySelector<HTMLElement>('.pnx-option--focus')
  if (!row) return
  const endsBelow = row.offsetTop + row.clientHeight > list.scrollTop + list.clientHeight
  if (endsBelow || row.offsetTop - row.clientHeight < list.scrollTop) list.scrollTop = row.offsetTop
}

/** A card with a list of choices. Its `ref`, id, role and name go to the list inside. */
export const Options = <Value,>(props: OptionsProps<Value>) => {
  const [own, named, rest] = splitProps(
    props,
    ['options', 'cursor', 'onSelect', 'multiple', 'maxHeight', 'renderItem', 'renderEmpty', 'filter', 'ref'],
    ['id', 'role', 'aria-label', 'aria-labelledby'],
  )
  const id = props.id ?? useUniqueId()
  let list!: HTMLElement
  // Rows go by value, so that a list of new pairs keeps its elements.
  const entries = createMemo(() => new Map(own.options.map((entry) => [entry[0], entry])))

  createEffect(
    on(
      () => own.cursor,
      () => keepCursorInView(list),
    ),
  )

  return (
    <Box componentClassName="pnx-options" {...rest}>
      <Tile padding="x8" elevation="2">
        <Scrollable vertical smooth>
          <Margins blockStart="x4">
            <Tile
              is="ol"
              ref={(element) => giveRef(own.ref, (list = element))}
              elevation="0"
              padding="none"
              style={{ maxHeight: own.maxHeight ?? '144px' }}
              role="listbox"
              // A scrolling list would be a stop for Tab, but the focus stays with the control that opened it.
              tabIndex={-1}
              aria-multiselectable={own.multiple}
              aria-activedescendant={activeOptionId(id, own.cursor, own.options)}
              onMouseDown={swallow}
              onClick={swallow}
              {...named}
            >
              <For each={[...entries().keys()]} fallback={<Dynamic component={own.renderEmpty ?? Empty} />}>
                {(value, index) => {
                  const label = () => entries().get(value)?.[1] ?? ''
                  return (
                    <Dynamic
                      component={own.renderItem ?? Option}
                      id={`${id}-${index()}`}
                      role="option"
                      value={value}
                      focus={index() === own.cursor || null}
                      selected={entries().get(value)?.[2] || (own.multiple ? false : null)}
                      onMouseDown={(event: MouseEvent) => {
                        swallow(event)
                        own.onSelect?.([value, label()])
                      }}
                    >
                      {label()}
                    </Dynamic>
                  )
                }}
              </For>
            </Tile>
          </Margins>
        </Scrollable>
      </Tile>
    </Box>
  )
}
