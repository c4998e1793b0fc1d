/*
 * Lists the user's WebDAV accounts and lets one be removed at a time. The accounts come from a
 * local collection that is synced once the integration is enabled, while accountsState tells
 * whether they are ready or failed to load. A removal is confirmed, then sent to the server, and
 * the list is drawn from the collection rather than edited here.
 */
import { Match, Switch } from 'solid-js'
import {
  accountsState,
  labelOf,
  reloadWebdavAccounts,
  syncWebdavAccounts,
  WebdavAccounts,
} from '../files/webdav/accounts'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { autorun } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { oneAtATime } from '../platform/requests'
import { template } from '../platform/templates'
import { handleError } from '../shell/errors'
import { FormSection } from '../shell/forms/FormSection'
import '../shell/forms/form.css'
import { confirm } from '../shell/overlays/confirm'
import { toast } from '../shell/overlays/toasts'
import { Page, PageContent } from '../shell/pages/Page'
import { LoadFailed } from '../shell/widgets/LoadFailed'
import { Loading } from '../shell/widgets/Loading'
import { RemovalList } from './RemovalList'

const removeAccount = async (id: string) => {
  const account = WebdavAccounts.findOne(id)
  // The question needs the account's label, so it is asked only for an account found in the
  // collection.
  if (account && !(await confirm({ text: labelOf(account) }))) return
  // handleError is the second argument of then, so it gets a refused call and the success toast is
  // skipped.
  await realtime.call('removeWebdavAccount', id).then(() => toast.success(t('webdav-account-removed')), handleError)
}

const IntegrationsPage = template('accountIntegrations', {
  setup: () => {
    const isEnabled = () => settings.get('Webdav_Integration_Enabled')
    // Runs again when the setting changes, so enabling the integration while the page is open
    // starts the sync.
    autorun(() => isEnabled() && syncWebdavAccounts())
    // With the integration off no sync is started here, so isReady is true then and the page does
    // not stay on the loading sign.
    return {
      isReady: () => accountsState.get().ready || !isEnabled(),
      options: () =>
        WebdavAccounts.find()
          .fetch()
          .map((account) => ({ value: account._id, label: labelOf(account) })),
      removal: oneAtATime(removeAccount),
    }
  },
  // Switch takes the first match, so accounts that are ready stay visible even if an error is set
  // as well.
  view: (page) => (
    <Page title={t('Integrations')}>
      <PageContent>
        <div class="pn-form">
          <FormSection title={t('WebDAV')}>
            <Switch fallback={<Loading />}>
              <Match when={page.isReady()}>
                <RemovalList
                  label={t('WebDAV_Accounts')}
                  options={page.options()}
                  busy={page.removal.running()}
                  onRemove={page.removal.run}
                />
              </Match>
              <Match when={accountsState.get().error}>
                {(error) => <LoadFailed error={error()} onRetry={reloadWebdavAccounts} />}
              </Match>
            </Switch>
          </FormSection>
        </div>
      </PageContent>
    </Page>
  ),
})

declare module '../platform/templates' {
  interface Templates {
    accountIntegrations: typeof IntegrationsPage
  }
}
