/*
 * Draws the start page from two settings, its title and its HTML body, with the sign-in button
 * below. Both are read through functions while the view draws, so `setup` itself keeps no copy of
 * them.
 */
import { settings } from '../../foundation/settings'
import { Markup } from '../../platform/markup'
import { template } from '../../platform/templates'
import { SignInButton } from '../login/SignInButton'
import { PageHeader } from './PageHeader'

const Home = template('home', {
  setup: () => ({
    title: () => settings.get('Layout_Home_Title'),
    body: () => settings.get('Layout_Home_Body'),
  }),
  view: (home) => (
    <>
      <PageHeader sectionName={home.title()} />
      <div class="pn-page">
        <Markup class="pn-notice" dir="auto" html={home.body()} />
        <SignInButton />
      </div>
    </>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    home: typeof Home
  }
}
