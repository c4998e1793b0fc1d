import { session } from '../platform/reactivity'
import { type Path, type RouteName, router } from '../platform/router'
import { menu } from '../shell/drawer/menu'

/** Goes on to another page, with the present query and without leaving this one in the history. */
export const redirect = (page: RouteName | Path) => router.go(page, {}, router.queryParams(), { replace: true })

export const changeOrganization = () => {
  session.delete('openedRoom')
  menu.close()
  router.go('organization')
}
