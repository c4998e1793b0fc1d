/*
 * Fills the side menu of the administration with two lists: the registered pages, and below them
 * the groups of settings for those who may see settings. What is typed in the search box goes into
 * a reactive filter, and findGroups works out the list again from it.
 */
import { Key } from '@solid-primitives/keyed'
import { For, Show } from 'solid-js'
import { t } from '../foundation/language/texts'
import { ReactiveVar } from '../platform/reactivity'
import { router } from '../platform/router'
import { fillSlot } from '../platform/templates'
import { AdminBox } from '../shell/drawer/adminBox'
import { SideMenu, SideMenuItem } from '../shell/drawer/SideMenu'
import { Icon } from '../shell/look/Icon'
import './adminFlex.css'
import { findGroups } from './settings/findGroups'
import { hasSettingPermission } from './settings/privateSettings'

/** The administration's menu: its pages, then the groups of settings. */
fillSlot('adminFlex', {
  setup: () => {
    // Belongs to the setup rather than the module, so the search text isn't shared through a
    // global.
    const filter = new ReactiveVar('')
    return {
      groups: () => findGroups(filter.get()),
      search: (event: { currentTarget: HTMLInputElement }) => filter.set(event.currentTarget.value),
    }
  },
  // The groups are keyed by _id, so a row is kept when a search returns the same group as a new
  // object; For compares by identity and would build it again. That is also why group is a
  // function here.
  view: (flex) => (
    <SideMenu title={t('Administration')}>
      <ul>
        <For each={AdminBox.getOptions()}>
          {(option) => <SideMenuItem label={t(option.i18nLabel)} icon={option.icon} path={router.path(option.href)} />}
        </For>
      </ul>
      <Show when={hasSettingPermission()}>
        <h2>{t('Settings')}</h2>
        <label class="admin-search">
          <Icon name="magnifier" />
          <input
            type="text"
            name="settings-search"
            autocomplete="off"
            placeholder={t('Search')}
            aria-label={t('Search')}
            onInput={flex.search}
          />
        </label>
        <ul>
          <Key each={flex.groups()} by="_id">
            {(group) => <SideMenuItem label={group().label} path={router.path('admin', { group: group()._id })} />}
          </Key>
        </ul>
      </Show>
    </SideMenu>
  ),
})
