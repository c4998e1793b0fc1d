import { For } from 'solid-js'
import { settings } from '../foundation/settings'
import { t } from '../foundation/texts'
import { template } from '../platform/templates'
import { Icon } from '../shell/Icon'
import { popover } from '../shell/popover'
import { savePreference } from './headerMenus'
import { sidebarPreference } from './sectionQuery'

const orders = [
  { value: 'alphabetical', text: 'Alphabetical', icon: 'sort' },
  { value: 'activity', text: 'Activity', icon: 'clock' },
]
const groupings = [
  { name: 'sidebarShowDiscussion', text: 'Group_discussions', icon: 'discussion' },
  { name: 'sidebarGroupByType', text: 'Group_by_Type', icon: 'sort-amount-down' },
  { name: 'sidebarShowFavorites', text: 'Group_favorites', icon: 'star' },
  { name: 'sidebarShowUnread', text: 'Unread_on_top', icon: 'eye-off' },
]

template('sortlist', {
  setup: () => ({
    order: () => sidebarPreference('sidebarSortby', 'alphabetical'),
    groupings: () => groupings.filter(({ name }) => name !== 'sidebarShowFavorites' || settings.get('Favorite_Rooms')),
    choose(preference: Record<string, unknown>) {
      savePreference(preference)
      popover.close()
    },
  }),
  view: (list) => (
    <div class="pn-popover__column">
      <div role="radiogroup" aria-label={t('Sort')}>
        <For each={orders}>
          {({ value, text, icon }) => (
            <label class="pn-popover__item">
              <span class="pn-popover__icon">
                <Icon name={icon} />
              </span>
              <span class="pn-popover__item-text">{t(text)}</span>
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
          <label class="pn-popover__item">
            <span class="pn-popover__icon">
              <Icon name={icon} />
            </span>
            <span class="pn-popover__item-text">{t(text)}</span>
            <input
              type="checkbox"
              role="switch"
              class="pn-switch"
              name={name}
              checked={sidebarPreference(name, false)}
              aria-checked={sidebarPreference(name, false)}
              onChange={(event) => list.choose({ [name]: event.currentTarget.checked })}
            />
          </label>
        )}
      </For>
    </div>
  ),
})
