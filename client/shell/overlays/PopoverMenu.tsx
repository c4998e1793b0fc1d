/*
 * Fills the popover slot with either a menu of grouped items or a template of the caller's. The
 * setup measures the control that opened it, places the menu once it is rendered and again when
 * the window is resized, and lends it the focus. Clicks and keys from the view end up in
 * `popover.choose` or `popover.close`, so this code never removes the menu itself. Typed letters
 * are gathered for a short while to find an item by its name.
 */
import { For, onCleanup, Show } from 'solid-js'
import { autorun, computed } from '../../platform/reactivity'
import { router } from '../../platform/router'
import { fillSlot, Include } from '../../platform/templates'
import { debounce, throttle } from '../../platform/timing'
import { blockClass } from '../look/blockClass'
import { BlockIcon } from '../widgets/BlockIcon'
import { borrowFocus, stayWithin, step, tabStops } from './focus'
import { pause, takeFocus } from './keptKeys'
import { edge, place } from './placement'
import { type MenuItem, type PopoverOptions, popover } from './popover'
import { isField, writesText } from './writing'

const arrange = (menu: HTMLElement, target: DOMRect, options: PopoverOptions) => {
  // A limit left from the last call would otherwise be measured as the menu's own height.
  menu.style.maxHeight = ''
  const { top, left } = place(
    { width: menu.offsetWidth, height: menu.offsetHeight },
    target,
    { width: innerWidth, height: innerHeight },
    options,
    getComputedStyle(menu).direction === 'rtl',
  )
  const room = innerHeight - top - edge
  // Ending between two rows, a menu wouldn't look as if it went on.
  const rows = [...menu.querySelectorAll<HTMLElement>('.pn-popover__item')]
  const middles = rows.map(({ offsetTop, offsetHeight }) => offsetTop + offsetHeight / 2)
  // A menu that doesn't fit is cut through the middle of a row. With rows of 40 px the middles are
  // at 20, 60, 100 and 140, so a room of 150 px gives a height of 140. If not even the first
  // middle fits, the whole room is used.
  const maxHeight = menu.scrollHeight > room ? (middles.findLast((middle) => middle < room) ?? room) : room
  Object.assign(menu.style, { top: `${top}px`, left: `${left}px`, maxHeight: `${maxHeight}px` })
}

/**
 * In lower case, like the typed text that it is compared with.
 */
const nameOf = (item: HTMLElement) => item.textContent!.trim().toLowerCase()

/** The item with a name, or the next one that begins with it. The same letter again leads on to the one after. */
const seek = (items: HTMLElement[], typed: string) => {
  // Both 's' and 'ss' count as the letter 's', and the search starts after the focused item, so
  // repeated presses walk through the items with that letter. The text must not be empty.
  const isLetter = new Set(typed).size === 1
  const name = isLetter ? typed[0] : typed
  const start = items.indexOf(document.activeElement as HTMLElement) + (isLetter ? 1 : 0)
  // Puts the items before the start at the end, so that the search wraps round. Starting at 3 of 5
  // items, the order is 3, 4, 0, 1, 2.
  const rest = [...items.slice(start), ...items.slice(0, start)]
  // A full match is looked for among all items first, so an item whose name merely begins with the
  // text can't get ahead of it.
  return rest.find((item) => nameOf(item) === name) ?? rest.find((item) => nameOf(item).startsWith(name))
}

fillSlot('popover', {
  setup: ({ options }, instance) => {
    const { currentTarget, activeElement } = options
    // Measured now, because a button that shows only on hover may be gone later.
    const target = currentTarget?.getBoundingClientRect() ?? new DOMRect()
    // A function, because the element doesn't exist yet during the setup.
    const menu = () => instance.element!.firstElementChild as HTMLElement
    const rearrange = throttle(() => arrange(menu(), target, options), 50)
    /** What has been typed without a pause. */
    let typed = ''
    const forgetTyped = debounce(() => (typed = ''), pause)

    // The page may change without a click, as by the phone's back gesture.
    const page = computed(() => JSON.stringify([router.name(), router.params()]))
    // `page()` is read before `firstRun` is checked, so the first run already subscribes to the
    // page without closing the menu that has just opened.
    autorun(({ firstRun }) => page() && !firstRun && popover.close())

    activeElement?.classList.add('active')
    currentTarget?.setAttribute('aria-expanded', 'true')
    addEventListener('resize', rearrange)
    // The listener and both marks are outside this template, so they wouldn't go away with it.
    onCleanup(() => {
      removeEventListener('resize', rearrange)
      activeElement?.classList.remove('active')
      currentTarget?.setAttribute('aria-expanded', 'false')
    })
    borrowFocus(
      () => instance.element,
      () => {
        // Comes before `arrange`, so that whatever the caller changes in the menu is included in
        // the measuring.
        options.onRendered?.()
        arrange(menu(), target, options)
        // The caller may already have focused something in the menu, which is then kept. A menu
        // without tab stops takes the focus itself, so that its keys still work.
        if (!menu().contains(document.activeElement)) takeFocus(tabStops(menu())[0] ?? menu())
      },
    )

    return {
      options,

      choose: (item: MenuItem, event: Event) => popover.choose(item, event, options),

      click(event: MouseEvent) {
        const clicked = event.target as Element
        // The wrapper itself is the target only if the click was outside the menu's content.
        if (clicked === event.currentTarget || clicked.closest('.js-close')) popover.close()
      },

      // The order of the cases matters. After typed letters a space belongs to the name, as in
      // 'log out', so that case comes before the one in which a space chooses an item.
      press(event: KeyboardEvent) {
        // Notes have no `tabindex`, which keeps them out of both the search and the arrow keys.
        const items = [...menu().querySelectorAll<HTMLElement>('[role=menuitem][tabindex]')]
        if (event.key === 'Escape') {
          event.preventDefault()
          popover.close()
        } else if (event.key === 'Tab') {
          stayWithin(menu(), event)
        } else if (!isField(event.target) && (writesText(event) || (typed && event.key === ' '))) {
          // Or the page would lead it into the message box.
          event.preventDefault()
          // A longer `key` is the name of a key and not a character.
          if (event.key.length === 1) typed += event.key.toLowerCase()
          forgetTyped()
          // What follows a name that isn't there must not choose another item.
          if (typed && items.length > 0) (seek(items, typed) ?? menu()).focus()
        } else if (items.length > 0 && ['Enter', ' '].includes(event.key)) {
          event.preventDefault()
          // A list item isn't pressed by the keyboard as a button is, so the click is made here.
          items.find((item) => item === event.target)?.click()
        } else {
          step(event, items)
          // Once `step` has handled the key, the next letter begins a new search.
          if (event.defaultPrevented) typed = ''
        }
      },
    }
  },
  // A template gets the role of a dialog, because a menu is expected to contain menu items.
  view: ({ options, choose, click, press }) => (
    <div
      class={blockClass('pn-popover', options.popoverClass)}
      data-popover="popover"
      onClick={click}
      onKeyDown={press}
    >
      {/* biome-ignore lint/a11y/useAriaPropsSupportedByRole: either role has a name */}
      <div
        class="pn-popover__content"
        role={options.template ? 'dialog' : 'menu'}
        aria-label={options.currentTarget?.getAttribute('aria-label') ?? undefined}
        tabIndex={-1}
      >
        <Show when={!options.template} fallback={<Include name={options.template} data={options.data} />}>
          <For each={options.columns}>
            {(column) => (
              <div class="pn-popover__column">
                <For each={column.groups}>
                  {(group) => (
                    <>
                      <Show when={group.title}>
                        <div class="pn-popover__title" aria-hidden="true">
                          {group.title}
                        </div>
                      </Show>
                      <ul class="pn-popover__list" role="group" aria-label={group.title}>
                        <For each={group.items}>{(item) => <Item item={item} choose={choose} />}</For>
                      </ul>
                      <div class="pn-popover__divider" />
                    </>
                  )}
                </For>
              </div>
            )}
          </For>
        </Show>
      </div>
    </div>
  ),
})

/**
 * A note is shown among the items but can't be reached by keyboard: without a `tabIndex`, the
 * selector in `press` passes over it. For the other items Enter and space arrive here as a click,
 * so `choose` is the one way to pick an item.
 */
const Item = (props: { item: MenuItem; choose: (item: MenuItem, event: Event) => void }) => (
  <li
    class={blockClass('pn-popover__item', props.item.modifier)}
    // biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: its list is a group of the menu
    role="menuitem"
    tabIndex={props.item.note ? undefined : 0}
    aria-disabled={props.item.note}
    data-type={props.item.type}
    data-id={props.item.id?.toLowerCase()}
    aria-current={props.item.modifier === 'bold' || undefined}
    onClick={(event) => props.choose(props.item, event)}
  >
    <Show when={props.item.icon}>
      {(icon) => (
        <span class="pn-popover__icon">
          <BlockIcon icon={icon()} block="pn-popover__icon-element" />
        </span>
      )}
    </Show>
    <span class="pn-popover__item-text">{props.item.name}</span>
  </li>
)
