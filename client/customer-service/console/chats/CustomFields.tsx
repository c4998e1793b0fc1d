/*
 * Lists the custom fields page by page, with a link to add one, a row click that opens the form
 * for it and a button that removes it. One pager made in setup feeds the table and is also what a
 * removal reloads, so the rows follow the server's state.
 */
import { t } from '../../../foundation/language/texts'
import { pager } from '../../../platform/requests'
import { router } from '../../../platform/router'
import { template } from '../../../platform/templates'
import { call } from '../../../shell/call'
import { PagedTable } from '../../../shell/lists/PagedTable'
import { removeColumn } from '../../../shell/lists/RemoveButton'
import { Page } from '../../../shell/pages/Page'
import { confirmRemoval } from '../../confirmRemoval'
import { fetchPage } from '../../fetchPage'
import type { CustomField } from '../../records'
import { NewLink } from '../listParts'
import type { Screen } from '../screen'

export const CustomFields = template('livechatCustomFields', {
  setup: (_: Screen) => {
    const fields = pager((offset) => fetchPage('livechat/custom-fields', 'customFields', offset))
    return {
      fields,
      // The reload hangs on the call's promise, so it runs only after the server has removed the
      // field; a refused call leaves the rows as they were.
      remove: ({ _id }: CustomField) =>
        confirmRemoval(_id, () => call('livechat:removeCustomField', _id).then(fields.reload), t('Field_removed')),
    }
  },
  view: ({ fields, remove }, data) => (
    <Page title={data.title} actions={<NewLink route="livechat-customfield-new" text={t('New_Custom_Field')} />}>
      <PagedTable
        label={data.title}
        pager={fields}
        onChoose={({ _id }) => router.go('livechat-customfield-edit', { _id })}
        columns={[
          { label: t('Field'), cell: (row) => <span class="pn-table-title pn-line">{row._id}</span> },
          { label: t('Label'), cell: (row) => row.label },
          { label: t('Scope'), cell: (row) => row.scope },
          { label: t('Visibility'), secondary: true, cell: (row) => row.visibility },
          removeColumn((row) => row._id, remove),
        ]}
      />
    </Page>
  ),
})
