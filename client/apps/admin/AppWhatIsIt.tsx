/*
 * Introduces the apps engine to an administrator while it is turned off, and offers a button that
 * enables it. The click calls the server, and success is passed on through setEngineEnabled, which
 * concerns the gate around the page; failure leads to an error block that can try again.
 */
import { createSignal, Match, Switch } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { realtime } from '../../platform/realtime'
import { Page, PageContent } from '../../shell/pages/Page'
import { Loading } from '../../shell/widgets/Loading'
import { setEngineEnabled } from '../engine'
import { EngineGate } from './EngineGate'
import { ErrorBlock } from './pieces'

const guide = 'https://docs.parlonet.example/apps/development-environment'

export const AppWhatIsIt = () => {
  const [state, setState] = createSignal<'idle' | 'enabling' | 'failed'>('idle')

  // Serves both the button and the retry. No Match covers "enabling", so Loading replaces the
  // button and a second click can't start another call. Success leaves the state alone, and
  // Loading stays for as long as the page does.
  const enable = () => {
    setState('enabling')
    realtime.call('apps/go-enable').then(
      () => setEngineEnabled(true),
      () => setState('failed'),
    )
  }

  return (
    <EngineGate enabled={false} otherwise="apps">
      <Page title={t('Apps_WhatIsIt')}>
        <PageContent>
          <Switch fallback={<Loading />}>
            <Match when={state() === 'failed'}>
              <ErrorBlock onRetry={enable} />
            </Match>
            <Match when={state() === 'idle'}>
              <div class="pn-column app-page">
                <p>{t('Apps_WhatIsIt_paragraph1')}</p>
                <p>{t('Apps_WhatIsIt_paragraph2')}</p>
                <p>
                  {t('Apps_WhatIsIt_paragraph3')}{' '}
                  <a href={guide} target="_blank" rel="noopener noreferrer">
                    {guide}
                  </a>
                </p>
                <p>{t('Apps_WhatIsIt_paragraph4')}</p>
                <button type="button" class="pn-button pn-button--primary" onClick={enable}>
                  {t('Enable')}
                </button>
              </div>
            </Match>
          </Switch>
        </PageContent>
      </Page>
    </EngineGate>
  )
}
