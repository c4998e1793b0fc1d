import { ownUser } from '../foundation/data/collections'
import { autorun, session } from '../platform/reactivity'
import { router } from '../platform/router'
import { gate } from './gate'
import { drawPage } from './page/page'
import './pages/containers'
import './pages/Home'
import './pages/RoomNotFound'

const main = (center: string, data?: object) => drawPage('main', { center, ...data })

/** Leads from the site's bare address to where this person begins. */
const begin = () => {
  main('loading')
  autorun((waiting) => {
    // The set-up has a page of its own.
    if (['loading', 'setup'].includes(gate())) return
    waiting.stop()
    const [route = 'home', name] = ownUser()?.defaultRoom?.split('/') ?? []
    // A conversation goes by the other's username.
    router.go(route, { name, username: name }, router.queryParams(), { replace: true })
  })
}

const legalTexts = {
  'terms-of-service': 'Layout_Terms_of_Service',
  'privacy-policy': 'Layout_Privacy_Policy',
  'legal-notice': 'Layout_Legal_Notice',
}

/** The pages that are no rooms. What they draw may come with features that are loaded later. */
export const registerRoutes = () => {
  router.route('/', { name: 'index', action: begin })
  router.route('/login', { name: 'login', action: () => router.go('home') })
  router.route('/home', { name: 'home', action: () => main('home') })
  router.route('/directory', { name: 'directory', action: () => main('directory') })
  router.route('/account/:group?', {
    name: 'account',
    action: ({ group = 'preferences' }) =>
      main(`account${group.charAt(0).toUpperCase()}${group.slice(1).toLowerCase()}`),
  })
  for (const [name, setting] of Object.entries(legalTexts)) {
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
      main('roomNotFound')
    },
  })
  router.route('/register/:hash', { name: 'register-secret-url', action: () => drawPage('secretURL') })
  router.route('/invite/:hash', { name: 'invite', action: () => drawPage('invite') })
  router.route('/setup-wizard/:step?', { name: 'setup-wizard', action: () => drawPage('SetupWizardRoute') })
  router.route('/admin/:group?', {
    name: 'admin',
    action: ({ group = 'info' }) => (group === 'info' ? main('InformationRoute') : main('SettingsRoute', { group })),
  })
  router.notFound({ action: () => drawPage('PageNotFound') })
}
