import type { IconName } from '../../foundation/icons'
import { nonreactive, ReactiveVar, session } from '../../platform/reactivity'
import { type RouteName, router } from '../../platform/router'
import type { TemplateName } from '../../platform/templates'
import { call } from '../call'
import { drawMain } from '../document/page'
import { openSideMenu } from './SideNav'

interface Item {
  /** Its translation key, which is also its id in the menu. */
  name: string
  icon: IconName
  /** Name of the route that it leads to. */
  href?: RouteName
  /** Template of the side menu that it opens instead. */
  sideNav?: TemplateName
  condition?: () => boolean
}

interface Page {
  path: string
  name: RouteName
  pageTemplate: TemplateName
  /** The template has its own frame. */
  customContainer?: boolean
  i18nPageTitle?: string
  pageTitle?: string
  /** Template of the side menu that comes with the page. */
  sideNav?: TemplateName
}

const items = new ReactiveVar<Item[]>([])

/** What features add to the menu beside the user's avatar, and the pages behind it. */
export const AccountBox = {
  setStatus: (status: string, text?: string) => call('setUserStatus', status, text),

  addItem: (item: Item) => items.set([...nonreactive(() => items.get()), item]),

  /** The items whose condition holds now. */
  getItems: () => items.get().filter(({ condition }) => condition?.() ?? true),

  /** Registers a page, on the router or a group of it; `load` fetches what it needs. */
  addRoute(page: Page, routes: Pick<typeof router, 'route'> = router, load?: () => Promise<unknown>) {
    const { path, name, customContainer, sideNav, pageTemplate, i18nPageTitle, pageTitle } = page
    routes.route(path, {
      name,
      load,
      enter() {
        if (sideNav) openSideMenu(sideNav)
      },
      action() {
        session.set('openedRoom', undefined)
        drawMain(customContainer ? 'pageCustomContainer' : 'pageContainer', { pageTemplate, i18nPageTitle, pageTitle })
      },
    })
  },
}
