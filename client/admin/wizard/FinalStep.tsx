/*
 * Ends the wizard with the address of the site and a button that sets the wizard to completed. It
 * does not navigate itself but leaves that to whoever watches the setting.
 */
import { Button, Tile } from '@parlonet/quenra'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { oneAtATime } from '../../platform/requests'
import { handleError } from '../../shell/errors'

/**
 * The button is disabled while the setting is being written. A failed write is handed to
 * handleError, so the run still ends and can be tried again.
 */
export const FinalStep = () => {
  // When the new value arrives, the route leads home.
  const completion = oneAtATime(() => settings.set('Show_Setup_Wizard', 'completed').catch(handleError))
  return (
    <section class="SetupWizard__FinalStep">
      <Tile is="main" padding="x40">
        <span class="SetupWizard__FinalStep-runningHead">{t('Launched_successfully')}</span>
        <h1 class="SetupWizard__FinalStep-title">{t('Your_workspace_is_ready')}</h1>
        <div class="SetupWizard__FinalStep-linkLabel">{t('Your_server_link')}</div>
        <div class="SetupWizard__FinalStep-link">{settings.get('Site_Url')}</div>
        <Button primary data-qa="go-to-workspace" disabled={completion.running()} onClick={() => completion.run()}>
          {t('Go_to_your_workspace')}
        </Button>
      </Tile>
    </section>
  )
}
