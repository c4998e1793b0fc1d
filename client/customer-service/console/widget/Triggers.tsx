/*
 * Lists the livechat triggers in a table, from which one can be opened, removed or newly created.
 * The pager made in setup is shared by the table, which shows its rows, and by remove, which
 * reloads it.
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
import { fetchRows } from '../../fetchPage'
import { NewLink, yesOrNo } from '../listParts'
import type { TriggerRecord } from '../records'
import type { Screen } from '../screen'

const loadTriggers = async () => {
  const { rows } = await fetchRows('livechat/triggers', 'triggers')
  // The total is the number of rows fetched, so the pager expects none beyond them.
  return { rows, total: rows.length }
}

export const Triggers = template('livechatTriggers', {
  setup: (_: Screen) => {
    const triggers = pager(loadTriggers)
    return {
      triggers,
      // The call is wrapped in a function, so nothing is removed until confirmRemoval runs it. The
      // list reloads only once the server has accepted the removal; a rejected call skips it. As
      // reload is passed on bare, it gets the call's result as its argument and must not rely on
      // this.
      remove: ({ _id, name }: TriggerRecord) =>
        confirmRemoval(name, () => call('livechat:removeTrigger', _id).then(triggers.reload), t('Trigger_removed')),
    }
  },
  view: ({ triggers, remove }, data) => (
    <Page title={data.title} actions={<NewLink route="livechat-trigger-new" text={t('New_Trigger')} />}>
      <PagedTable
        label={data.title}
        pager={triggers}
        onChoose={({ _id }) => router.go('livechat-trigger-edit', { _id })}
        columns={[
          { label: t('Name'), cell: (row) => <span class="pn-table-title pn-line">{row.name}</span> },
          { label: t('Description'), width: '50%', secondary: true, cell: (row) => row.description },
          { label: t('Enabled'), width: '96px', cell: (row) => yesOrNo(row.enabled) },
          removeColumn((row) => row.name, remove),
        ]}
      />
    </Page>
  ),
})
