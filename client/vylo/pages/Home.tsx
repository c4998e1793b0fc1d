/*
 * Draws the content of the home page: a welcome by first name, three features and, in a browser
 * only, links to the desktop installers. The addresses of the installers are put together once,
 * when the module loads, while the welcome is read again from the profile through a function.
 */
import { For, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { escapeHTML, Markup } from '../../platform/markup'
import { template } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'
import { config } from '../config'
import { isWeb } from '../device'
import { profileOf } from '../organizations'
import './pages.css'

const features = [
  { icon: 'message', text: 'SEND_MESSAGES' },
  { icon: 'livechat', text: 'MAKE_CALLS' },
  { icon: 'team', text: 'CREATE_PRIVATE_GROUPS' },
] as const

/**
 * "develop" becomes "dev" and "production" becomes "prod"; another environment, say "staging", is
 * used as it stands.
 */
const release = { develop: 'dev', production: 'prod' }[config.APP_ENV] ?? config.APP_ENV
/**
 * Built even without INSTALLERS_URL. The view then leaves out the whole footer, so the broken
 * address is not shown.
 */
const folder = `${config.INSTALLERS_URL}/vylo-desktop-releases/${release}`

/**
 * The release stands in the folder and in the file name: for production, the first address ends in
 * /vylo-desktop-releases/prod/vylo-1.0.1-prod.dmg.
 */
const installers = [
  { icon: 'apple', system: 'MacOS', address: `${folder}/vylo-1.0.1-${release}.dmg` },
  { icon: 'windows', system: 'Windows', address: `${folder}/vylo-setup-1.0.1-${release}.exe` },
] as const

const Home = template('vyloHome', {
  // The text is drawn as HTML, so the name must be escaped. Upper case comes first, or it would
  // also change the letters of the entities that escaping puts in. Without a profile the name is
  // empty.
  setup: () => ({ welcome: () => t('Welcome', escapeHTML(profileOf()?.firstName?.toUpperCase() ?? '')) }),
  view: (home) => (
    <section class="vylo-home">
      <header>
        <Markup as="h2" html={home.welcome()} />
        <p>{t('HOME_WELCOME_DESCRIPTION')}</p>
      </header>
      <ul class="vylo-home__features">
        <For each={features}>
          {({ icon, text }) => (
            <li>
              <Icon name={icon} /> {t(text)}
            </li>
          )}
        </For>
      </ul>
      <Show when={isWeb && config.INSTALLERS_URL}>
        <footer>
          <h3>{t('DESKTOP_APPLICATIONS')}</h3>
          <For each={installers}>
            {({ icon, system, address }) => (
              <a class="pn-button pn-button--primary" href={address} target="_blank" rel="noopener">
                <Icon name={icon} /> {system}
              </a>
            )}
          </For>
        </footer>
      </Show>
    </section>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    vyloHome: typeof Home
  }
}
