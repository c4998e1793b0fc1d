/*
 * Lists the managers, with search, adding and removing. The table itself is `StaffList`, shared
 * with the agents' page, but without `onChoose`, as there is no panel for a manager.
 */
import { t } from '../../../foundation/language/texts'
import { ReactiveVar } from '../../../platform/reactivity'
import { pager } from '../../../platform/requests'
import { template } from '../../../platform/templates'
import { call } from '../../../shell/call'
import { Page } from '../../../shell/pages/Page'
import { confirmRemoval } from '../../confirmRemoval'
import { fetchPage } from '../../fetchPage'
import type { Screen } from '../screen'
import { StaffList } from './StaffList'

/**
 * Pages by a real offset, unlike the list of agents. An empty search text becomes undefined, so
 * that no blank filter is passed on.
 */
const loadManagers = (offset: number, text: string) =>
  fetchPage('livechat/users/manager', 'users', offset, { text: text || undefined })

export const Managers = template('livechatManagers', {
  setup: (_: Screen) => {
    const filter = new ReactiveVar('')
    const managers = pager(loadManagers, () => filter.get())
    return {
      filter,
      managers,
      // Fetches the list again once the server has removed the manager. If the call fails, the
      // reload is skipped.
      remove: (username: string) =>
        confirmRemoval(
          username,
          () => call('livechat:removeManager', username).then(managers.reload),
          t('Manager_removed'),
        ),
    }
  },
  view: ({ filter, managers, remove }, data) => (
    <Page title={data.title}>
      <StaffList
        id="managers"
        label={data.title}
        pager={managers}
        onSearch={(text) => filter.set(text)}
        add={(username) => call('livechat:addManager', username)}
        remove={remove}
      />
    </Page>
  ),
})
