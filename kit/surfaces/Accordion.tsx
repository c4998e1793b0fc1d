/*
 * Draws a section with a bar, holding a title, an optional switch and a chevron, above a panel. A
 * click or key on the bar has to pass operable before toggle either flips the local state or hands
 * the event to onToggle. The open accessor combines that state with expanded and collapsible, and
 * drives the panel's modifier, aria-expanded and the chevron. The children stay rendered while the
 * panel is closed; only the modifier changes.
 */
import { type JSX, Show, splitProps } from 'solid-js'
import { Box } from '../box/Box'
import { useContent } from '../box/handDown'
import type { BoxPropsWith } from '../box/props'
import { Chevron } from '../display/Icon'
import type { ControlProps } from '../forms/Control'
import { ToggleSwitch } from '../forms/toggles'
import { useToggle, useUniqueId } from '../hooks'

type ItemProps = BoxPropsWith<{
  /** Without one there is no bar, and the panel stays open. */
  title?: JSX.Element
  noncollapsible?: boolean
  /** Forces the item open. */
  expanded?: boolean
  /**
   * Read once, when the item is created; later changes have no effect.
   */
  defaultExpanded?: boolean
  /** Called instead of opening or closing. */
  onToggle?: (event: MouseEvent | KeyboardEvent) => void
  /** Puts a switch into the bar. */
  onToggleEnabled?: ControlProps['onChange']
}>

const Item = (props: ItemProps) => {
  const [own, rest] = splitProps(props, [
    'title',
    'noncollapsible',
    'expanded',
    'defaultExpanded',
    'disabled',
    'tabIndex',
    'onToggle',
    'onToggleEnabled',
    'children',
  ])
  const [titleId, panelId] = [useUniqueId(), useUniqueId()]
  const [opened, flip] = useToggle(own.defaultExpanded)
  const title = useContent(() => own.title)
  // When noncollapsible is left out, the title decides: an item without one can't collapse.
  const collapsible = () => !(own.noncollapsible ?? !title())
  const operable = () => collapsible() && !own.disabled
  // A disabled item gets the switch even without a handler, and it shows as off because checked is
  // the opposite of disabled.
  const hasSwitch = () => collapsible() && !!(own.disabled || own.onToggleEnabled)
  // A true expanded holds the item open, while false leaves the decision to the local state.
  const open = () => !collapsible() || !!own.expanded || opened()

  const toggle = (event: MouseEvent | KeyboardEvent) => (own.onToggle ? own.onToggle(event) : flip())

  const onClick = (event: MouseEvent & { currentTarget: HTMLElement }) => {
    if (!operable()) return
    // Takes the focus off the bar after a click; the key path leaves it there.
    event.currentTarget.blur()
    toggle(event)
  }

  const onKeyDown = (event: KeyboardEvent) => {
    // Keys pressed on the switch bubble up to the bar, so the target must be the bar itself.
    // Otherwise Space on the switch would open the item as well.
    if (!operable() || event.target !== event.currentTarget || !['Enter', ' '].includes(event.key)) return
    // Comes before the repeat check, so that a held Space doesn't scroll the page either.
    event.preventDefault()
    if (!event.repeat) toggle(event)
  }

  return (
    <Box is="section" componentClassName="pnx-accordion-item" {...rest}>
      <Show when={title()}>
        <Box
          componentClassName="pnx-accordion-item__bar"
          mod-disabled={own.disabled}
          // Screen readers can't reach a control inside a button.
          role={hasSwitch() ? undefined : 'button'}
          aria-expanded={open()}
          aria-controls={collapsible() ? panelId : undefined}
          aria-disabled={collapsible() ? undefined : true}
          aria-labelledby={collapsible() ? undefined : titleId}
          tabIndex={operable() ? (own.tabIndex ?? 0) : undefined}
          onClick={onClick}
          onKeyDown={onKeyDown}
        >
          <Box is="h1" componentClassName="pnx-accordion-item__title" id={titleId}>
            {title()}
          </Box>
          <Show when={hasSwitch()}>
            <Box componentClassName="pnx-accordion-item__toggle-switch">
              <ToggleSwitch
                aria-labelledby={titleId}
                checked={!own.disabled}
                onClick={(event) => event.stopPropagation()}
                onChange={own.onToggleEnabled}
              />
            </Box>
          </Show>
          <Show when={collapsible()}>
            <Chevron size="24" up={open()} />
          </Show>
        </Box>
      </Show>
      <Box
        componentClassName="pnx-accordion-item__panel"
        id={panelId}
        role="region"
        aria-labelledby={title() ? titleId : undefined}
        mod-expanded={open()}
      >
        {own.children}
      </Box>
    </Box>
  )
}

export const Accordion = Object.assign(Box.extend('pnx-accordion'), { Item })
