import { accounts } from '../platform/accounts'
import { autorun, session } from '../platform/reactivity'
import { router } from '../platform/router'
import type { Slot } from '../platform/templates'
import { goTo } from '../shell/drawer/sidebarMenus'
import { drawPage } from '../shell/page/page'
import { currentRole } from './currentRole'
import { redirect } from './navigation'
import { profileOf } from './organizations'
import { PageLoader } from './PageLoader'
import { arrive } from './session/arrival'

/** The action of a route that needs a login. */
export const withLogin = (show: () => void) => () => (accounts.userId() ? show() : redirect('index'))

export const changeOrganization = () => {
  session.delete('openedRoom')
  goTo('organization')
}

const showCustomerApp = () => {
  drawPage(PageLoader.templateName)
  autorun((waiting) => {
    const roles = profileOf()?.roles
    if (!roles) return
    waiting.stop()
    if (roles.length > 1 && !currentRole()) return redirect('index')
    session.set('customer', 'customer')
    drawPage('vyloCustomer')
  })
}

export const registerRoutes = () => {
  router.route('/', { name: 'index', action: arrive })
  router.route('/organization', { name: 'organization', action: withLogin(() => drawPage('vyloOrganization')) })
  router.route('/customer', { name: 'customer', action: withLogin(showCustomerApp) })
  autorun(() => {
    if (router.name() === 'home' && session.equals('customer', 'customer')) redirect('customer')
  })
}

declare module '../platform/templates' {
  interface Templates {
    vyloCustomer: Slot
  }
}
