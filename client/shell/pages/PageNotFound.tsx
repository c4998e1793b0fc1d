/*
 * Tells the user that a path leads nowhere, and offers the way back or home. The router's fallback
 * draws it by its template name, after all parts of the client have loaded, because a late part
 * may still register the path.
 */
import { t } from '../../foundation/language/texts'
import { router } from '../../platform/router'
import { template } from '../../platform/templates'
import './pageNotFound.css'

const PageNotFound = template('PageNotFound', {
  view: () => (
    <section class="PageNotFound">
      <p class="PageNotFound__404">404</p>
      <h1>{t('Oops_page_not_found')}</h1>
      <p>{t('Sorry_page_you_requested_does_not_exist_or_was_deleted')}</p>
      <div class="pn-button-group">
        <button type="button" class="pn-button" onClick={() => history.back()}>
          {t('Return_to_previous_page')}
        </button>
        <a class="pn-button pn-button--primary" href={router.path('home')}>
          {t('Return_to_home')}
        </a>
      </div>
    </section>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    PageNotFound: typeof PageNotFound
  }
}
