/*
 * Draws the page-wide loading animation as a template that takes no data of its own.
 */
import { template } from '../platform/templates'
import { Loading } from '../shell/widgets/Loading'

export const PageLoader = template('vyloPageLoader', {
  view: () => (
    <section id="vylo-page-loader">
      <Loading class="loading-animation--page" />
    </section>
  ),
})
