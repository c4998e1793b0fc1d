/*
 * Shows the settings group that the route names, once the user's permission and the group's record
 * allow it. Until there is a record, a skeleton, a notice or a failed load with a retry stands in
 * its place. Two groups have pages of their own, and the others share the plain one.
 */
import { Match, Show, Switch } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { t } from '../../foundation/language/texts'
import { template } from '../../platform/templates'
import { AdminFrame } from '../../shell/admin/AdminFrame'
import { Page } from '../../shell/pages/Page'
import { LoadFailed } from '../../shell/widgets/LoadFailed'
import { AssetsGroupPage } from './AssetsGroupPage'
import { GroupPage, GroupPageSkeleton } from './GroupPage'
import { OAuthGroupPage } from './OAuthGroupPage'
import { hasSettingPermission, privateSettings } from './privateSettings'
import { settingsState } from './settingsState'
import './settings.css'

/**
 * The names are compared exactly, so "assets" would get the plain page.
 */
const pageOf = (group: string) =>
  group === 'Assets' ? AssetsGroupPage : group === 'OAuth' ? OAuthGroupPage : GroupPage

/**
 * Being ready comes first: from then on a group without a record is reported as not found or not
 * allowed. Before that, an error offers a retry, and with neither the settings are still loading.
 */
const NoGroup = () => (
  <Switch fallback={<GroupPageSkeleton />}>
    <Match when={privateSettings().ready.get()}>
      <Page title={t('Settings')}>
        <p class="pn-empty">{t('Not_found_or_not_allowed')}</p>
      </Page>
    </Match>
    <Match when={privateSettings().error.get()}>
      {(error) => (
        <Page title={t('Settings')}>
          <LoadFailed error={error()} onRetry={() => privateSettings().init()} />
        </Page>
      )}
    </Match>
  </Switch>
)

const SettingsRoute = template('SettingsRoute', {
  // Keyed by id, so moving to another group builds a new page with its sections folded, while a
  // new record under the same id leaves the page and its fields in place.
  view: (_, data: { group: string }) => (
    <AdminFrame allowed={hasSettingPermission()}>
      <Show when={settingsState().group(data.group)?._id} keyed fallback={<NoGroup />}>
        {(groupId) => <Dynamic component={pageOf(groupId)} groupId={groupId} />}
      </Show>
    </AdminFrame>
  ),
})

/**
 * Merges the route into the shared Templates interface, for the compiler alone.
 */
declare module '../../platform/templates' {
  interface Templates {
    SettingsRoute: typeof SettingsRoute
  }
}
