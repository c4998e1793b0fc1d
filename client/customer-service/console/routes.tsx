/*
 * Registers the console's pages under one route prefix and draws each through a common permission
 * check. A route first loads its screen's code, then its action hands page, screen and record id
 * to the guard, which shows a loading page, the screen or a refusal.
 */
import { type Component, Match, Switch } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { t } from '../../foundation/language/texts'
import { hasPermission } from '../../foundation/users/permissions'
import { session } from '../../platform/reactivity'
import { router } from '../../platform/router'
import { template } from '../../platform/templates'
import { permissionsKnown } from '../../shell/admin/AdminFrame'
import { drawMain } from '../../shell/document/page'
import { openSideMenu } from '../../shell/drawer/SideNav'
import { Page } from '../../shell/pages/Page'
import { Loading } from '../../shell/widgets/Loading'
import { type ConsolePage, pages } from './pages'
import type { Screen } from './screen'
import './console.css'

/** Builds a screen only for a user who may see it. */
const Guarded = template('livechatConsolePage', {
  // Permissions that haven't arrived yet are tested first. In the other order, a permitted user
  // could see the refusal until they did.
  view: (_, data: { page: ConsolePage; screen: Component<Screen>; _id?: string }) => (
    <Switch
      fallback={
        <Page title={t(data.page.title)}>
          <p class="pn-empty">{t('Not_found_or_not_allowed')}</p>
        </Page>
      }
    >
      <Match when={!permissionsKnown()}>
        <Page title={t(data.page.title)}>
          <Loading />
        </Page>
      </Match>
      <Match when={hasPermission(data.page.permission)}>
        <Dynamic component={data.screen} title={t(data.page.title)} _id={data._id} />
      </Match>
    </Switch>
  ),
})

const livechatManagerRoutes = router.group({
  prefix: '/livechat-manager',
  enter: () => openSideMenu('livechatFlex'),
})

const addRoute = (page: ConsolePage) => {
  // Each route has its own variable, filled by load and read by action, so load has to finish
  // before action runs.
  let screen: Component<Screen>
  livechatManagerRoutes.route(page.path, {
    name: page.name,
    async load() {
      screen = await page.screen()
    },
    action({ _id }) {
      session.set('openedRoom', undefined)
      drawMain(Guarded.templateName, { page, screen, _id })
    },
  })
}

export const registerRoutes = () => {
  // The first page stands for all of them, as they are registered together. A second call thus
  // neither adds routes twice nor repeats the current one.
  if (router.has(pages[0].name)) return
  pages.forEach(addRoute)
  // The address may be one of the pages that have just been registered.
  if (router.pattern()?.startsWith('/livechat-manager')) router.repeat()
}
