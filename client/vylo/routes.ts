import { accounts } from '../platform/accounts'
import { autorun, session } from '../platform/reactivity'
import { retry } from '../platform/retry'
import { router } from '../platform/router'
import { isTemplateLoaded, type Slot } from '../platform/templates'
import { drawPage } from '../shell/document/page'
import { currentRole } from './currentRole'
import { redirect } from './navigation'
import { hasNoRoles, profileOf } from './organizations'
import { PageLoader } from './PageLoader'
import { arrive } from './session/arrival'

/** The action of a route that needs a login. */
export const withLogin = (show: () => void) => () => (accounts.userId() ? show() : redirect('index'))

const showCustomerApp = () => {
  drawPage(PageLoader.templateName)
  retry(() => import('./customer/Customer'))
  autorun(() => {
    if (!profileOf()?.roles || !isTemplateLoaded('vyloCustomer')) return
    // Also while the application is open: the organisation may be taken away, or be the user's first.
    if (!currentRole() && !hasNoRoles()) return redirect('index')
    session.set('customer', 'customer')
    drawPage('vyloCustomer')
  })
}

export const registerRoutes = () => {
  router.route('/', { name: 'index', action: arrive })
  router.route('/organization', { name: 'organization', action: withLogin(() => drawPage('vyloOrganization')) })
  router.route('/customer', { name: 'customer', action: withLogin(showCustomerApp) })
  autorun(() => {
    if (router.name() !== 'home') return
    if (session.equals('customer', 'customer')) redirect('customer')
    // Without any organisation there is no sidebar either, and so no way on.
    else if (hasNoRoles()) redirect('organization')
  })
}

declare module '../platform/templates' {
  interface Templates {
    vyloCustomer: Slot
  }
}
