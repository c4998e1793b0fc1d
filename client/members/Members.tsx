/*
 * Lists a room's members with a text filter, a choice between online and all, and a button for
 * further pages. The loader fetches by room and by the showAll choice; the text filter then works
 * only on the records already loaded. Rows, counter and the messages below the list all derive
 * from that page, and each row's menu request is passed up to the owner through onMenu.
 */
import { Key } from '@solid-primitives/keyed'
import { Match, Show, Switch } from 'solid-js'
import { ChatSubscription, Users } from '../foundation/data/collections'
import type { UserRef } from '../foundation/data/records'
import { t } from '../foundation/language/texts'
import { accounts } from '../platform/accounts'
import { Markup } from '../platform/markup'
import { autorun, computed, ReactiveVar } from '../platform/reactivity'
import { template } from '../platform/templates'
import { Select } from '../shell/forms/Select'
import { FilterField } from '../shell/lists/FilterField'
import '../shell/lists/lists.css'
import { LoadFailed } from '../shell/widgets/LoadFailed'
import { Loading } from '../shell/widgets/Loading'
import { filterMembers, loadMembers } from './loadMembers'
import { MemberRow } from './MemberRow'

interface Listed {
  rid: string
  /** The mentioned group, which chooses between all members and those online. */
  group?: string
  onMenu: (user: UserRef, button: HTMLElement, row: HTMLElement) => void
}

/** The rows of a room's members, under their filter. */
export const Members = template('members', {
  setup: (data: Listed) => {
    const showAll = new ReactiveVar(data.group === 'all')
    const filter = new ReactiveVar('')
    // A mentioned group decides the choice: 'all' shows everybody, any other group those online.
    // Without a group nothing is set, so what the user picked stays.
    autorun(() => {
      if (data.group) showAll.set(data.group === 'all')
    })
    // The choice is passed as a function, so the loader can read its current value rather than the
    // one at setup.
    const members = loadMembers(data.rid, () => showAll.get())
    // Gives an empty list until the first page arrives. Spaces around the filter text are ignored.
    const rows = computed(() => filterMembers(members.page()?.records ?? [], filter.get().trim()))
    const ignored = computed(() => ChatSubscription.findOne({ rid: data.rid }, { fields: { ignored: 1 } })?.ignored)
    return {
      ...members,
      showAll,
      filter,
      rows,
      // The first number counts the rows left after filtering, while online and total come from
      // the loaded page.
      counter: () =>
        t('Showing_online_users', {
          total_showing: rows().length,
          online: members.page()?.online,
          total: members.page()?.total,
        }),
      // Compares the loaded records with the total, not the filtered rows. With 50 of 120 loaded
      // and 3 matching the filter, more is still offered, provided the page is full.
      hasMore() {
        const page = members.page()
        // The filter knows only those who are here: whom it doesn't find may follow.
        return page?.isFull && page.records.length < page.total
      },
      // Stays false while there is no subscription or it has no ignored list.
      isIgnored: (userId: string) => ignored()?.includes(userId) ?? false,
      ownOffset: computed(() => Users.findOne(accounts.userId() ?? '', { fields: { utcOffset: 1 } })?.utcOffset),
    }
  },
  // Below the rows, Switch shows only the first match: an error, then loading before the first
  // page, then the button for more, then the empty message. So "no results" appears only once
  // nothing further can be loaded.
  view: (list, data) => (
    <div class="pn-list pn-member-list">
      <div class="pn-list__toolbar">
        <FilterField
          placeholder={t('Search_by_username')}
          value={list.filter.get()}
          onChange={(text) => list.filter.set(text)}
        />
        <Select
          aria-label={t('Status')}
          options={[
            { value: false, label: t('online') },
            { value: true, label: t('All_users') },
          ]}
          value={list.showAll.get()}
          onChange={(all) => list.showAll.set(all)}
        />
        <Show when={list.page()}>
          <Markup class="pn-member-list__counter pn-row__note" html={list.counter()} />
        </Show>
      </div>
      <div class="pn-list__scroll" aria-busy={list.loading()}>
        <ul aria-label={t('Members_List')}>
          <Key each={list.rows()} by="_id">
            {(user) => (
              <MemberRow
                user={user()}
                ignored={list.isIgnored(user()._id)}
                ownOffset={list.ownOffset()}
                onMenu={(button, row) => data.onMenu(user(), button, row)}
              />
            )}
          </Key>
        </ul>
        <Switch>
          <Match when={list.error()}>
            <LoadFailed error={list.error()} onRetry={list.retry} />
          </Match>
          <Match when={!list.page()}>
            <Loading />
          </Match>
          <Match when={list.hasMore()}>
            <button
              type="button"
              class="pn-button pn-button--link pn-member-list__more"
              aria-disabled={list.loading()}
              onClick={list.more}
            >
              {t('Show_more')}
            </button>
          </Match>
          <Match when={list.rows().length === 0}>
            <p class="pn-empty">{t('No_results_found')}</p>
          </Match>
        </Switch>
      </div>
    </div>
  ),
})
