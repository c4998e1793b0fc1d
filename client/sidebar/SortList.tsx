/*
 * Draws the content of the sort menu: radio buttons for the order of the rooms and switches for
 * how they are grouped. Any change goes through `choose`, which saves that one preference and
 * closes the popover. The header imports this module on demand and then opens the template by its
 * name, `sortlist`.
 */
import { For } from 'solid-js'
import { roomTypes } from '../foundation/chat/roomTypes'
import type { IconName } from '../foundation/icons'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import type { Preferences } from '../foundation/users/preferences'
import { prefers } from '../foundation/users/preferences'
import { template } from '../platform/templates'
import { Toggle } from '../shell/forms/Toggle'
import { Icon } from '../shell/look/Icon'
import { step } from '../shell/overlays/focus'
import { popover } from '../shell/overlays/popover'
import { savePreference, sortedBy } from './sectionQuery'

/**
 * `value` is what gets saved as `sidebarSortby` and compared with the current order, while `text`
 * is a key for `t`.
 */
const orders = [
  { value: 'alphabetical', text: 'Alphabetical', icon: 'sort' },
  { value: 'activity', text: 'Activity', icon: 'clock' },
] as const

/**
 * The name is one of four preference keys, so a misspelt one doesn't compile. It also serves as
 * the id that ties a label to its switch. A grouping without a condition is offered to everyone.
 */
interface Grouping {
  name: `sidebar${'GroupByType' | 'ShowDiscussion' | 'ShowFavorites' | 'ShowUnread'}`
  text: string
  icon: IconName
  condition?(): boolean
}

const groupings: Grouping[] = [
  {
    name: 'sidebarShowDiscussion',
    text: 'Group_discussions',
    icon: 'discussion',
    // Asked when the list is drawn rather than when the module loads. Without a configuration for
    // room type `t` there is no switch.
    condition: () => roomTypes.getConfig('t') !== undefined,
  },
  { name: 'sidebarGroupByType', text: 'Group_by_Type', icon: 'sort-amount-down' },
  {
    name: 'sidebarShowFavorites',
    text: 'Group_favorites',
    icon: 'star',
    // Compared with true, so a setting that has no value yet counts as off.
    condition: () => settings.get('Favorite_Rooms') === true,
  },
  { name: 'sidebarShowUnread', text: 'Unread_on_top', icon: 'eye-off' },
]

const SortList = template('sortlist', {
  setup: () => ({
    order: sortedBy,
    // The fallback applies only where there is no condition. One that returns false stays false,
    // since `??` replaces only null and undefined.
    groupings: () => groupings.filter(({ condition }) => condition?.() ?? true),
    // Takes a partial record, so that the radio buttons and the switches can share it, each
    // passing just its own key.
    choose(preference: Partial<Preferences>) {
      savePreference(preference)
      popover.close()
    },

    /** Arrows only move the focus, as in a menu. In a radio group they would select, which saves and closes. */
    press(event: KeyboardEvent & { currentTarget: HTMLElement }) {
      // Left and Right would otherwise select another radio button. Enter's own default is stopped
      // because the next line does the click itself.
      if (['ArrowLeft', 'ArrowRight', 'Enter'].includes(event.key)) event.preventDefault()
      // A click on the focused input fires its `onChange`, so Enter saves and closes just as the
      // mouse does.
      if (event.key === 'Enter') (event.target as HTMLElement).click()
      else step(event, [...event.currentTarget.querySelectorAll('input')])
    },
  }),
  view: (list) => (
    <div class="pn-popover__column" onKeyDown={list.press}>
      <div role="radiogroup" aria-label={t('Sort')}>
        <For each={orders}>
          {({ value, text, icon }) => (
            <label class="pn-popover__item" classList={{ 'pn-popover__item--bold': list.order() === value }}>
              <OptionLabel text={text} icon={icon} />
              <input
                type="radio"
                name="sidebarSortby"
                checked={list.order() === value}
                onChange={() => list.choose({ sidebarSortby: value })}
              />
            </label>
          )}
        </For>
      </div>
      <div class="pn-popover__divider" />
      <For each={list.groupings()}>
        {({ name, text, icon }) => (
          <label for={name} class="pn-popover__item" classList={{ 'pn-popover__item--bold': prefers(name) }}>
            <OptionLabel text={text} icon={icon} />
            <Toggle id={name} name={name} value={prefers(name)} onChange={(on) => list.choose({ [name]: on })} />
          </label>
        )}
      </For>
    </div>
  ),
})

/**
 * May stand below its use, since the view runs only once the template is drawn. The props are not
 * destructured, because that would cut their reactivity in Solid.
 */
const OptionLabel = (props: { text: string; icon: IconName }) => (
  <>
    <span class="pn-popover__icon">
      <Icon name={props.icon} />
    </span>
    <span class="pn-popover__item-text">{t(props.text)}</span>
  </>
)

declare module '../platform/templates' {
  interface Templates {
    sortlist: typeof SortList
  }
}
