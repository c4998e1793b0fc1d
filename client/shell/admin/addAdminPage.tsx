import type { Component } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { hasAtLeastOnePermission } from '../../foundation/users/permissions'
import { type Params, type RouteName, router } from '../../platform/router'
import { template } from '../../platform/templates'
import { drawMain } from '../document/page'
import { AdminBox, type AdminOption, type AdminPermission } from '../drawer/adminBox'
import { AdminFrame } from './AdminFrame'

interface Options<P> {
  /** Of the route. */
  name: RouteName
  /** One permission, several of which one is enough, or a reactive test. Without it the page is open to everybody. */
  permission?: AdminPermission | AdminPermission[] | (() => boolean)
  menu?: Pick<AdminOption, 'i18nLabel' | 'icon' | 'order'>
  /** Loads the page, whose properties are the path's parameters. It stays drawn when only they change. */
  screen: () => Promise<Component<P & {}>>
}

const Routed = template('adminPage', {
  view: (_, data: { isAllowed: () => boolean; screen: Component; params: object }) => (
    <AdminFrame allowed={data.isAllowed()}>
      <Dynamic component={data.screen} {...data.params} />
    </AdminFrame>
  ),
})

/** Registers a page of the administration: its route, the check of its permission and its menu entry. */
export const addAdminPage = <const Path extends `/admin/${string}`>(path: Path, options: Options<Params<Path>>) => {
  const { name, permission = () => true, menu } = options
  const isAllowed = typeof permission === 'function' ? permission : () => hasAtLeastOnePermission(permission)
  let screen: Component
  router.route(path, {
    name,
    async load() {
      screen = (await options.screen()) as Component
    },
    action: (params) => drawMain(Routed.templateName, { isAllowed, screen, params }),
  })
  if (menu) AdminBox.addOption({ ...menu, href: name, permissionGranted: isAllowed })
}
