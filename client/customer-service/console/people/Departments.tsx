/*
 * Lists the departments with search, and links to the form for adding or editing one. The search
 * text feeds a pager that asks for a longer list with each page. Choosing a row opens the edit
 * route. Removing asks first, then calls the server, then takes the row out of the pager's own
 * rows.
 */
import { t } from '../../../foundation/language/texts'
import { hasPermission } from '../../../foundation/users/permissions'
import { ReactiveVar } from '../../../platform/reactivity'
import { pager } from '../../../platform/requests'
import { router } from '../../../platform/router'
import { template } from '../../../platform/templates'
import { call } from '../../../shell/call'
import { PagedTable } from '../../../shell/lists/PagedTable'
import { removeColumn } from '../../../shell/lists/RemoveButton'
import { Page } from '../../../shell/pages/Page'
import { confirmRemoval } from '../../confirmRemoval'
import type { LivechatDepartment } from '../../records'
import { growingList, ListSearch, NewLink, yesOrNo } from '../listParts'
import type { Screen } from '../screen'

/**
 * Governs both the link for a new department and the column for removing one.
 */
const mayManage = () => hasPermission('manage-livechat-departments')

export const Departments = template('livechatDepartments', {
  setup: (_: Screen) => {
    const filter = new ReactiveVar('')
    const departments = pager(growingList('livechat/department', 'departments'), () => filter.get())
    return {
      filter,
      departments,
      // The row goes only after the server has answered; a failed call skips `then` and leaves it
      // in place. The list isn't fetched again, so pages that are already loaded stay as they are.
      remove: ({ _id, name }: LivechatDepartment) =>
        confirmRemoval(
          name,
          () => call('livechat:removeDepartment', _id).then(() => departments.rows.remove(_id)),
          t('Department_removed'),
        ),
    }
  },
  // The count beside the search is that of the rows held by the pager, which may be fewer than
  // there are in all. Without the right to manage, `actions` and the last column are false instead
  // of being left out. Rows can be chosen all the same, since the form checks permissions itself.
  view: ({ filter, departments, remove }, data) => (
    <Page
      title={data.title}
      actions={mayManage() && <NewLink route="livechat-department-new" text={t('New_Department')} />}
    >
      <PagedTable
        label={data.title}
        pager={departments}
        onChoose={({ _id }) => router.go('livechat-department-edit', { _id })}
        toolbar={
          <ListSearch
            id="departments-filter"
            count={departments.rows.find().count()}
            onSearch={(text) => filter.set(text)}
          />
        }
        columns={[
          { label: t('Name'), cell: (row) => <span class="pn-table-title pn-line">{row.name}</span> },
          { label: t('Description'), width: '30%', secondary: true, cell: (row) => row.description },
          { label: t('Num_Agents'), cell: (row) => row.numAgents },
          { label: t('Enabled'), cell: (row) => yesOrNo(row.enabled) },
          {
            label: t('Show_on_registration_page'),
            width: '20%',
            secondary: true,
            cell: (row) => yesOrNo(row.showOnRegistration),
          },
          mayManage() && removeColumn((row) => row.name, remove),
        ]}
      />
    </Page>
  ),
})
