/*
 * Shows the directory page: a tab of channels and one of users, with a search field and, for users
 * under federation, a choice of domain. The setup holds the chosen tab, one filter for both tabs
 * and a sort for each of them. The toolbar changes the filter through narrow, and the table of the
 * chosen tab gets filter and sort as props, from which it builds its requests.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { ReactiveVar } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import { Select } from '../../shell/forms/Select'
import { createSort } from '../../shell/lists/createSort'
import { SearchField } from '../../shell/lists/SearchField'
import { Page } from '../../shell/pages/Page'
import { Tabs } from '../../shell/widgets/Tabs'
import type { BrowseRequest } from '../names'
import './directory.css'
import { ChannelTable, type Filter, UserTable } from './tables'

type Tab = BrowseRequest['type']

const firstOrders = { channels: ['usersCount', 'desc'], users: ['name', 'asc'] } as const

const sortOf = (tab: Tab) => createSort(firstOrders[tab][0], firstOrders[tab][1])

const Directory = template('directory', {
  setup: () => {
    // An anonymous reader starts with the channels whatever the setting says, as the tab of users
    // is closed to them.
    const startsWithUsers = accounts.userId() && settings.get('Accounts_Directory_DefaultView') === 'users'
    const firstTab: Tab = startsWithUsers ? 'users' : 'channels'
    const tab = new ReactiveVar<Tab>(firstTab)
    const filter = new ReactiveVar<Filter>({ text: '', workspace: 'local' })
    const sorts = { channels: sortOf('channels'), users: sortOf('users') }
    return {
      firstTab,
      sorts,
      showsUsers: () => tab.get() === 'users',
      filter: () => filter.get(),

      // The order goes back to the tab's first one before the tab is shown, so an earlier choice
      // of column doesn't last: channels come by usersCount, descending, again. The filter is left
      // alone, and a text typed for one tab still narrows the other.
      chooseTab(value: string) {
        const next = value as Tab
        sorts[next].set(firstOrders[next][0], firstOrders[next][1])
        tab.set(next)
      },

      // Keeps the column but turns the direction to ascending: after a search, channels first
      // sorted by usersCount descending are sorted by usersCount ascending. The change is laid
      // over the present filter, so a new text keeps the workspace and the other way round.
      narrow(change: Partial<Filter>) {
        const sort = sorts[tab.get()]
        sort.set(sort.by(), 'asc')
        filter.set({ ...filter.get(), ...change })
      },
    }
  },
  view: (page) => (
    <Page title={t('Directory')}>
      <Tabs
        tabs={[
          { label: t('Channels'), value: 'channels', active: page.firstTab === 'channels' },
          // The server lists no users to an anonymous reader.
          {
            label: t('Users'),
            value: 'users',
            active: page.firstTab === 'users',
            condition: () => !!accounts.userId(),
          },
        ]}
        onChange={page.chooseTab}
      />
      <div class="pn-list__toolbar">
        <SearchField
          placeholder={t(page.showsUsers() ? 'Search_Users' : 'Search_Channels')}
          onSearch={(text) => page.narrow({ text })}
        />
        <Show when={page.showsUsers() && settings.get('FEDERATION_Enabled')}>
          <Select
            aria-label={t('Domain')}
            value={page.filter().workspace}
            options={[
              { value: 'local', label: t('Local_Domains') },
              { value: 'external', label: t('External_Domains') },
            ]}
            onChange={(workspace) => page.narrow({ workspace })}
          />
        </Show>
      </div>
      <Show when={page.showsUsers()} fallback={<ChannelTable filter={page.filter()} sort={page.sorts.channels} />}>
        <UserTable filter={page.filter()} sort={page.sorts.users} />
      </Show>
    </Page>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    directory: typeof Directory
  }
}
