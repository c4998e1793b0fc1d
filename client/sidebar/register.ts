/*
 * Loads the sidebar, and on request registers its buttons and user menu and starts the user
 * statuses.
 */
import './Sidebar'
import { registerHeaderButtons } from './SidebarHeader'
import { startUserStatuses } from './status/userStatus'
import { registerUserMenu } from './userMenu'

export const registerSidebar = () => {
  registerHeaderButtons()
  registerUserMenu()
  startUserStatuses()
}
