/*
 * Lists the users for administration, page by page and narrowed by a search text, beside a panel
 * for inviting, adding and inspecting them. The search text and the chosen user are reactive
 * values made in setup. The pager takes the search text into its requests, while the chosen id
 * goes to both the table and the panel. Changes made in the panel come back through onChange,
 * which reloads the list, and onDeleted, which clears the choice.
 */
import { Show } from 'solid-js'
import type { UserRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { hasPermission } from '../../foundation/users/permissions'
import { ReactiveVar } from '../../platform/reactivity'
import { pager } from '../../platform/requests'
import { Include, template } from '../../platform/templates'
import { PagedTable } from '../../shell/lists/PagedTable'
import { ResultCount } from '../../shell/lists/ResultCount'
import { SearchField } from '../../shell/lists/SearchField'
import { Avatar } from '../../shell/look/Avatar'
import { Page } from '../../shell/pages/Page'
import type { ParlonetTabBar, TabButton } from '../../shell/TabBar'
import { FlexTabBar } from '../../shell/widgets/FlexTabBar'
import { RequiresPermission } from '../../shell/widgets/RequiresPermission'
import { noResults, Titled } from '../lists/listParts'
import { matching, pageOf, pageSize } from '../lists/listRequests'
import { pagePanel } from '../lists/pagePanel'
import { AdminInviteUser } from './AdminInviteUser'

/**
 * Without the permission no request is made and the list is simply empty, because the page can
 * still be opened by someone who may only create users.
 */
const fetchUsers = async (offset: number, { isAllowed, filter }: { isAllowed: boolean; filter: string }) => {
  if (!isAllowed) return { rows: [] }
  // One matching field is enough. The filter "ben" gives three conditions, on emails.address,
  // username and name, joined by $or; an empty filter sends no query, so the list isn't narrowed.
  const anyField = ['emails.address', 'username', 'name'].map((field) => ({ [field]: matching(filter) }))
  const query = filter ? { $or: anyField } : undefined
  const { users } = await APIClient.v1.get('users.list', { count: pageSize, offset, query })
  return pageOf(users, offset)
}

/**
 * The tab can be opened from the tab bar before any row was chosen, and then a hint stands in for
 * the card.
 */
const AdminUserInfo = template('adminUserInfo', {
  view: (_, data: { _id?: string; tabBar: ParlonetTabBar; onChange: () => void }) => (
    <Show when={data._id} fallback={<p class="pn-empty">{t('Please_select_an_user')}</p>}>
      <Include name="userInfo" data={data} />
    </Show>
  ),
})

/**
 * Kept as a constant because it is used twice: as a button of the tab bar and as the panel that
 * choosing a row opens.
 */
const card: TabButton = {
  id: 'admin-user-info',
  i18nTitle: 'User_Info',
  icon: 'user',
  template: AdminUserInfo.templateName,
  order: 3,
}

export const UsersPage = template('adminUsers', {
  setup: () => {
    const filter = new ReactiveVar('')
    const chosen = new ReactiveVar<string | undefined>(undefined)
    // The permission and the filter are read within a function, not once at setup, so that a new
    // search text reaches fetchUsers.
    const users = pager(fetchUsers, () => ({
      isAllowed: hasPermission('view-user-administration'),
      filter: filter.get(),
    }))
    const { tabBar, show } = pagePanel('admin-users', [
      { id: 'invite-user', i18nTitle: 'Invite_Users', icon: 'send', template: AdminInviteUser.templateName, order: 1 },
      { id: 'add-user', i18nTitle: 'Add_User', icon: 'plus', template: 'userEdit', order: 2 },
      card,
    ])
    // Compares first, since another row may have been chosen before the deletion was answered, and
    // that user's card must stay.
    const forget = (userId: string) => chosen.get() === userId && chosen.set(undefined)
    return {
      filter,
      users,
      tabBar,
      panelData: () => ({ _id: chosen.get(), onChange: users.reload, onDeleted: forget }),
      choose({ _id }: UserRecord) {
        // The choice is set before the panel opens, so that the card finds its user at once
        // instead of the hint or the user before.
        chosen.set(_id)
        show(card)
      },
    }
  },
  view: ({ filter, users, tabBar, panelData, choose }) => (
    <Page title={t('Users')} panel={<FlexTabBar tabBar={tabBar} data={panelData()} />}>
      <RequiresPermission
        permission="view-user-administration"
        otherwise={<p class="pn-empty">{t('You_are_not_authorized_to_view_this_page')}</p>}
      >
        <PagedTable
          label={t('Users')}
          pager={users}
          chosen={panelData()._id}
          onChoose={choose}
          empty={noResults(filter.get())}
          toolbar={
            <>
              <SearchField id="users-filter" autofocus onSearch={(text) => filter.set(text)} />
              <ResultCount count={users.rows.find().count()} />
            </>
          }
          columns={[
            {
              label: t('Name'),
              cell: (user) => <Titled picture={<Avatar username={user.username} />}>{user.name}</Titled>,
            },
            { label: t('Username'), width: '16%', secondary: true, cell: (user) => user.username },
            {
              label: t('Email'),
              width: '24%',
              secondary: true,
              cell: (user) => user.emails?.map(({ address }) => address).join(', '),
            },
            { label: t('Roles'), width: '15%', secondary: true, cell: (user) => user.roles?.join(',') },
            {
              label: t('Status'),
              width: '104px',
              // Deactivation wins over presence: the status is looked at for active accounts only.
              cell: (user) => t(user.active ? (user.status ?? '') : 'deactivated'),
            },
          ]}
        />
      </RequiresPermission>
    </Page>
  ),
})
