import { ownUser } from '../foundation/data/collections'
import { accounts } from '../platform/accounts'
import { autorun, session } from '../platform/reactivity'
import { type RouteName, router } from '../platform/router'
import { drawMain, drawPage } from './document/page'
import { gate } from './gate'
import { goHome } from './layoutSwitch'

/** Redirects from the site's root to the user's start page. */
const begin = () => {
  drawMain('loading')
  autorun((waiting) => {
    // The set-up has a page of its own.
    if (['loading', 'setup'].includes(gate())) return
    waiting.stop()
    const [route = 'home', name] = ownUser()?.defaultRoom?.split('/') ?? []
    // A direct conversation is addressed by the other user's username.
    router.go(route as RouteName, { name, username: name }, router.queryParams(), { replace: true })
  })
}

const legalTexts = [
  ['terms-of-service', 'Layout_Terms_of_Service'],
  ['privacy-policy', 'Layout_Privacy_Policy'],
  ['legal-notice', 'Layout_Legal_Notice'],
] as const

/** The shell's own pages. */
export const registerRoutes = () => {
  router.route('/', { name: 'index', fallback: true, action: begin })
  router.route('/login', {
    name: 'login',
    action: () => {
      // Also where one may read without a login.
      if (!accounts.userId()) session.set('forceLogin', true)
      goHome()
    },
  })
  router.route('/home', { name: 'home', action: () => drawMain('home') })
  for (const [name, setting] of legalTexts) {
    router.route(`/${name}`, {
      name,
      load: () => import('./pages/CmsPage'),
      action: () => {
        session.set('cmsPage', setting)
        drawPage('cmsPage')
      },
    })
  }
  router.route('/room-not-found/:type/:name', {
    name: 'room-not-found',
    action: ({ type, name }) => {
      session.set('roomNotFound', { type, name })
      drawMain('roomNotFound')
    },
  })
}
