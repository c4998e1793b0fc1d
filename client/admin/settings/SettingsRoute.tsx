import { t } from '../../foundation/language/texts'
import { template } from '../../platform/templates'
import { AdminFrame } from '../../shell/admin/AdminFrame'
import { Page } from '../../shell/pages/Page'
import { hasSettingPermission } from './privateSettings'

const SettingsRoute = template('SettingsRoute', {
  view: (_, data: { group: string }) => (
    <AdminFrame allowed={hasSettingPermission()}>
      <Page title={t(data.group)} />
    </AdminFrame>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    SettingsRoute: typeof SettingsRoute
  }
}
