import { For } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { hasPermission } from '../../foundation/users/permissions'
import { router } from '../../platform/router'
import { template } from '../../platform/templates'
import { SideMenu, SideMenuItem } from '../../shell/drawer/SideMenu'

/** The permission shows the entry. Its page may ask for another one. */
const sidebarItems = [
  { title: 'Current_Chats', slug: 'livechat-current-chats', permission: 'view-livechat-current-chats' },
  { title: 'Analytics', slug: 'livechat-analytics', permission: 'view-livechat-analytics' },
  {
    title: 'Real_Time_Monitoring',
    slug: 'livechat-real-time-monitoring',
    permission: 'view-livechat-real-time-monitoring',
  },
  { title: 'Managers', slug: 'livechat-managers', permission: 'manage-livechat-managers' },
  { title: 'Agents', slug: 'livechat-agents', permission: 'manage-livechat-agents' },
  { title: 'Departments', slug: 'livechat-departments', permission: 'view-livechat-departments' },
  { title: 'Triggers', slug: 'livechat-triggers', permission: 'view-livechat-triggers' },
  { title: 'Custom_Fields', slug: 'livechat-customfields', permission: 'view-livechat-customfields' },
  { title: 'Installation', slug: 'livechat-installation', permission: 'view-livechat-installation' },
  { title: 'Appearance', slug: 'livechat-appearance', permission: 'view-livechat-appearance' },
  { title: 'Webhooks', slug: 'livechat-webhooks', permission: 'view-livechat-webhooks' },
  { title: 'Facebook Messenger', slug: 'livechat-facebook', permission: 'view-livechat-facebook' },
  { title: 'Office_Hours', slug: 'livechat-officeHours', permission: 'view-livechat-officeHours' },
] as const

const LivechatFlex = template('livechatFlex', {
  view: () => (
    <SideMenu title={t('Livechat')}>
      <ul>
        <For each={sidebarItems.filter(({ permission }) => hasPermission(permission))}>
          {({ title, slug }) => <SideMenuItem label={t(title)} path={router.path(slug)} />}
        </For>
      </ul>
    </SideMenu>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    livechatFlex: typeof LivechatFlex
  }
}
