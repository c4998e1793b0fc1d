import { goTo, sidebarMenus } from '../shell/drawer/sidebarMenus'

/** The button stands among others, which would move if it came later. */
export const registerBrowse = () =>
  sidebarMenus.buttons.add({
    id: 'directory',
    order: 20,
    name: 'Directory',
    icon: 'discover',
    action: () => goTo('directory'),
  })
