/*
 * Draws the side menu of the account pages. Each entry that accountMenu offers becomes an item,
 * and its id is the group in the account route.
 */
import { For } from 'solid-js'
import { t } from '../foundation/language/texts'
import { router } from '../platform/router'
import { template } from '../platform/templates'
import { SideMenu, SideMenuItem } from '../shell/drawer/SideMenu'
import { accountMenu } from './accountMenu'

const AccountFlex = template('accountFlex', {
  // entries is a function, so the registry is read inside the view, where Solid can track it.
  setup: () => ({ entries: () => accountMenu.offered() }),
  view: (flex) => (
    <SideMenu title={t('My_Account')}>
      <ul>
        <For each={flex.entries()}>
          {({ id, name, icon }) => (
            <SideMenuItem label={t(name)} icon={icon} path={router.path('account', { group: id })} />
          )}
        </For>
      </ul>
    </SideMenu>
  ),
})

declare module '../platform/templates' {
  interface Templates {
    accountFlex: typeof AccountFlex
  }
}
