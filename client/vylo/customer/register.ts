/*
 * Registers the article detail page: a template imported on demand, and the route that draws it by
 * name.
 */
import { router } from '../../platform/router'
import { templatesFrom } from '../../platform/templates'
import { drawPage } from '../../shell/document/page'

export const registerCustomerApp = () => {
  templatesFrom(() => import('./news/ArticleDetail'), ['articleDetail'])
  router.route('/articleDetail', { name: 'articleDetail', action: () => drawPage('articleDetail') })
}
