import { templatesFrom } from '../platform/templates'
import './Sidebar'
import { registerHeaderButtons } from './SidebarHeader'
import { startUserStatuses } from './status/userStatus'
import { registerUserMenu } from './userMenu'

export const registerSidebar = () => {
  templatesFrom(() => import('./status/EditStatus'), ['editStatus'])
  registerHeaderButtons()
  registerUserMenu()
  startUserStatuses()
}
