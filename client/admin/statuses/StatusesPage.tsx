/*
 * Lists the custom statuses page by page, with a search field and a side panel to add or inspect
 * one. Three things have to agree: the chosen row, the group of the tab bar, and the open panel;
 * select() is the one place that changes them together. The panel reports back through onSuccess,
 * which reloads the list and brings the choice up to date.
 */
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { ReactiveVar } from '../../platform/reactivity'
import { pager } from '../../platform/requests'
import { template } from '../../platform/templates'
import { PagedTable } from '../../shell/lists/PagedTable'
import { ResultCount } from '../../shell/lists/ResultCount'
import { SearchField } from '../../shell/lists/SearchField'
import { Page } from '../../shell/pages/Page'
import type { TabButton } from '../../shell/TabBar'
import { FlexTabBar } from '../../shell/widgets/FlexTabBar'
import { chosenRow } from '../lists/chosenRow'
import { noResults, Titled } from '../lists/listParts'
import { matching, pageSize } from '../lists/listRequests'
import { pagePanel } from '../lists/pagePanel'
import type { CustomStatus, StatusPanelData } from './customStatus'
import { UserStatusEdit } from './UserStatusEdit'
import { StatusPreview, UserStatusInfo } from './UserStatusInfo'

const fetchStatuses = async (offset: number, filter: string) => {
  // Without a filter the query is an empty object, which leaves the names unrestricted.
  const query = filter ? { name: matching(filter) } : {}
  const { statuses, total } = await APIClient.v1.get('custom-user-status.list', { count: pageSize, offset, query })
  return { rows: statuses, total }
}

/**
 * The group in force decides which buttons the tab bar offers: adding is in both, the details only
 * in the second.
 */
const unselected = 'user-status-custom'
const selected = 'user-status-custom-selected'

const add: TabButton = {
  id: 'add-user-status',
  groups: [unselected, selected],
  i18nTitle: 'Custom_User_Status_Add',
  icon: 'plus',
  template: UserStatusEdit.templateName,
  order: 1,
}

const info: TabButton = {
  id: 'admin-user-status-info',
  groups: [selected],
  i18nTitle: 'Custom_User_Status_Info',
  icon: 'customize',
  template: UserStatusInfo.templateName,
  order: 2,
}

/** The statuses that every user finds in their menu beside the built-in ones. */
export const StatusesPage = template('adminUserStatus', {
  setup: () => {
    const filter = new ReactiveVar('')
    // The filter is passed as a function, so the pager can read its present value instead of the
    // one at setup.
    const statuses = pager(fetchStatuses, () => filter.get())
    const chosen = chosenRow(statuses)
    const { tabBar, show } = pagePanel(unselected, [add, info])

    // The status is set before the panel opens, so the panel finds it in its data. Passing
    // undefined ends the choice and closes the panel.
    const select = (status: CustomStatus | undefined) => {
      chosen.set(status)
      tabBar.showGroup(status ? selected : unselected)
      if (status) show(info)
      else tabBar.close()
    }
    const onSuccess: StatusPanelData['onSuccess'] = (_id, fields) => {
      statuses.reload()
      // An added status comes without an id. The comparison matters because another row may have
      // been chosen while the call was under way; that choice must stay.
      if (!_id || chosen.get()?._id !== _id) return
      // The new fields replace the old ones, so the panel shows them without waiting for the
      // reloaded list. Without fields the choice ends.
      if (fields) chosen.set({ _id, ...fields })
      else select(undefined)
    }
    // A function, so that the view reads the chosen status anew each time it changes.
    return { filter, statuses, tabBar, select, panelData: () => ({ status: chosen.get(), onSuccess }) }
  },
  view: ({ filter, statuses, tabBar, select, panelData }) => (
    <Page title={t('Custom_User_Status')} panel={<FlexTabBar tabBar={tabBar} data={panelData()} />}>
      <PagedTable
        label={t('Custom_User_Status')}
        pager={statuses}
        chosen={panelData().status?._id}
        onChoose={select}
        empty={noResults(filter.get())}
        toolbar={
          <>
            <SearchField id="user-status-filter" autofocus onSearch={(text) => filter.set(text.trim())} />
            <ResultCount count={statuses.rows.find().count()} />
          </>
        }
        columns={[
          {
            label: t('Name'),
            cell: (status) => <Titled picture={<StatusPreview status={status} />}>{status.name}</Titled>,
          },
          { label: t('Presence'), width: '35%', cell: ({ statusType }) => statusType && t(statusType) },
        ]}
      />
    </Page>
  ),
})
