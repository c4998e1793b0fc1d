import { router } from '../../platform/router'
import { templatesFrom } from '../../platform/templates'
import { drawPage } from '../../shell/document/page'

/** The console's routes are registered when its menu or one of its addresses is first opened. */
const load = async () => (await import('./routes')).registerRoutes()

export const registerConsole = () => {
  templatesFrom(() => load().then(() => import('./LivechatFlex')), ['livechatFlex'])
  router.route('/livechat-manager/:page/:a?/:b?', {
    fallback: true,
    load,
    action: () => drawPage('PageNotFound'),
  })
}
