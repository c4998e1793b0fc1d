/*
 * Connects the home, account and about pages to the router, the templates and the sidebar menus.
 * Nothing happens on import: registerPages has to be called, and then sets up the templates and
 * routes before it adds the menu entries that lead to them.
 */
import { Show } from 'solid-js'
import { openAccountPage } from '../../account/openAccountPage'
import { session } from '../../platform/reactivity'
import { router } from '../../platform/router'
import { extend, Include, templatesFrom } from '../../platform/templates'
import { drawMain } from '../../shell/document/page'
import { goTo, sidebarMenus } from '../../shell/drawer/sidebarMenus'
import { PageContent } from '../../shell/pages/Page'
import { PageHeader } from '../../shell/pages/PageHeader'
import { changeOrganization } from '../navigation'
import { profileOf } from '../organizations'
import { withLogin } from '../routes'

/**
 * Replaces the view of the existing "home" template and keeps using its title. The welcome is
 * included only once the profile is there, so the header can stand alone for a moment.
 */
const registerHome = () => {
  templatesFrom(() => import('./Home'), ['vyloHome'])
  extend('home', {
    view: (home) => (
      <>
        <PageHeader sectionName={home.title()} />
        <PageContent>
          <Show when={profileOf()}>
            <Include name="vyloHome" />
          </Show>
        </PageContent>
      </>
    ),
  })
}

/** Everything else about an account is managed on the platform. */
const registerAccount = () => {
  // The group is optional and defaults to "Preferences". Another group, as in /account/profile, is
  // sent to the plain account route, where the default applies, so this can't go round in circles.
  router.route('/account/:group?', {
    name: 'account',
    action: ({ group = 'Preferences' }) =>
      group === 'Preferences' ? openAccountPage('preferences') : router.go('account'),
  })
  // Leaves a single entry in the account's side list, to match the one group that the route
  // accepts.
  extend('accountFlex', {
    members: () => ({ entries: () => [{ id: '', name: 'Preferences', icon: 'customize' as const }] }),
  })
}

/**
 * Forgets the opened room before leaving, as changeOrganization does.
 */
const goHome = () => {
  session.delete('openedRoom')
  goTo('home')
}

/** The pages that the user menu leads to. */
export const registerPages = () => {
  registerHome()
  registerAccount()
  templatesFrom(() => import('./About'), ['vyloAbout'])
  router.route('/about', { name: 'about', action: withLogin(() => drawMain('vyloAbout')) })

  const { user, about } = sidebarMenus
  user.add({ id: 'home', order: 10, name: 'Home', icon: 'flag', action: goHome })
  user.add({ id: 'organization', order: 30, name: 'CHANGE_ORGANIZATION', icon: 'discover', action: changeOrganization })
  about.add({ id: 'about', name: 'About', icon: 'info-circled', action: () => goTo('about') })
}
