/*
 * Registers the wizard's route, whose step is optional, and names the dynamic import that supplies
 * its template.
 */
import { router } from '../../platform/router'
import { templatesFrom } from '../../platform/templates'
import { drawPage } from '../../shell/document/page'

export const registerSetupWizard = () => {
  templatesFrom(() => import('./SetupWizardRoute'), ['SetupWizardRoute'])
  router.route('/setup-wizard/:step?', { name: 'setup-wizard', action: () => drawPage('SetupWizardRoute') })
}
