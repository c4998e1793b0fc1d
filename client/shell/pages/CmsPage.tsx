/*
 * Shows one administrator's text as a page of its own, with a link that closes it. Whoever opens
 * it must first put the name of a setting into the session, since the HTML is looked up by that
 * name.
 */
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { Markup } from '../../platform/markup'
import { session } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import { Icon } from '../look/Icon'

/** A text that the administrator wrote, named by the session's `cmsPage`. */
const CmsPage = template('cmsPage', {
  // A function, so that the view looks the text up while it draws, not once at setup.
  setup: () => ({ body: () => settings.get(session.get('cmsPage')!) }),
  view: (page) => (
    <main class="pn-old full-page">
      <article class="pn-card">
        <a class="pn-tool cms-page-close" href="./" aria-label={t('Close')}>
          <Icon name="cancel" />
        </a>
        <Markup class="cms-page pn-notice" dir="auto" html={page.body()} />
      </article>
    </main>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    cmsPage: typeof CmsPage
  }
}
