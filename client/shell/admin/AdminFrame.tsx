/*
 * Puts an administration page behind two tests that are read in order. While the permissions are
 * unknown a loading page stands in, then `allowed` decides between the children and a refusal. The
 * order matters: an `allowed` that is false only because nothing has loaded yet would otherwise
 * show the refusal for a moment. Without a user id there is nothing to wait for, so the second
 * test decides at once.
 */
import { type JSX, Match, Switch } from 'solid-js'
import { AuthzCachedCollection, Roles } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import type { Slot } from '../../platform/templates'
import { openSideMenu } from '../drawer/SideNav'
import { Page } from '../pages/Page'
import { Loading } from '../widgets/Loading'

/** Until then every permission check fails. */
export const permissionsKnown = () =>
  !accounts.userId() || (AuthzCachedCollection.ready.get() && Roles.find().count() > 0)

const NotAuthorizedPage = () => (
  <Page title={t('Administration')}>
    <p class="pn-empty">{t('You_are_not_authorized_to_view_this_page')}</p>
  </Page>
)

/** Opens the administration's menu, and builds the page inside only for a user who may see it. */
export const AdminFrame = (props: { allowed: boolean; children: JSX.Element }) => {
  // Runs before the permission is decided, so the menu also opens for a user who is then refused.
  openSideMenu('adminFlex')
  return (
    <Switch fallback={<NotAuthorizedPage />}>
      <Match when={!permissionsKnown()}>
        <Page title={t('Administration')}>
          <Loading />
        </Page>
      </Match>
      <Match when={props.allowed}>{props.children}</Match>
    </Switch>
  )
}

declare module '../../platform/templates' {
  interface Templates {
    adminFlex: Slot
  }
}
