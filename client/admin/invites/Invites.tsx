/*
 * Draws the admin list of invite links, from which each can be removed. The endpoint gives the
 * whole list at once, which goes to the pager as a single page, and the table and the count above
 * it both read the pager's rows. A removal is confirmed first, then asked of the server, and its
 * success takes the row out locally without loading the list again.
 */
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { APIClient, type RequestError } from '../../foundation/network/rest'
import { escapeHTML } from '../../platform/markup'
import { pager } from '../../platform/requests'
import { template } from '../../platform/templates'
import { handleError } from '../../shell/errors'
import { PagedTable } from '../../shell/lists/PagedTable'
import { removeColumn } from '../../shell/lists/RemoveButton'
import { ResultCount } from '../../shell/lists/ResultCount'
import { confirm } from '../../shell/overlays/confirm'
import { toast } from '../../shell/overlays/toasts'
import { Page } from '../../shell/pages/Page'
import { daysToExpire, type Invite, maxUsesLeft } from './limits'

export const Invites = template('adminInvites', {
  setup: () => {
    // The total is the number of rows received, which marks this one page as the whole list. A
    // missing result counts as an empty one.
    const invites = pager(async () => {
      const rows = (await APIClient.v1.get('listInvites')) || []
      return { rows, total: rows.length }
    })
    const remove = async ({ _id }: Invite) => {
      const text = `${_id}\n${t('Are_you_sure_you_want_to_delete_this_record')}`
      if (!(await confirm({ text, cancelButtonText: t('No') }))) return
      try {
        // The id becomes part of the path, so a character such as a slash has to be encoded.
        await APIClient.v1.delete(`removeInvite/${encodeURIComponent(_id)}`)
        invites.rows.remove(_id)
      } catch (error) {
        // The optional steps allow for an error without a response, such as a lost connection.
        // Only a reason given as text is looked up in the translations; everything else goes to
        // the general handler.
        const reason = (error as RequestError).xhr?.responseJSON?.error
        // Escaped because the reason comes from a reply, not from the program's own texts.
        if (typeof reason === 'string') toast.error(escapeHTML(t(reason)))
        else handleError(error)
      }
    }
    return { invites, remove }
  },
  view: ({ invites, remove }) => (
    <Page title={t('Invites')}>
      <PagedTable
        label={t('Invites')}
        pager={invites}
        toolbar={<ResultCount count={invites.rows.find().count()} />}
        columns={[
          { label: t('Token'), cell: ({ _id }) => <code>{_id}</code> },
          {
            label: t('Created_at'),
            width: '35%',
            secondary: true,
            // The date arrives as text and has to be parsed before it can be formatted.
            cell: ({ createdAt }) => DateFormat.formatDateAndTime(new Date(createdAt)),
          },
          { label: t('Expiration'), cell: daysToExpire },
          { label: t('Uses'), width: '10%', secondary: true, cell: ({ uses }) => uses },
          { label: t('Uses_left'), cell: maxUsesLeft },
          removeColumn(({ _id }) => _id, remove),
        ]}
      />
    </Page>
  ),
})
