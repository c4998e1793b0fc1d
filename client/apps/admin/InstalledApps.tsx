/*
 * Lists the installed apps, each joined by id with its marketplace offer if there is one. The load
 * function fills the list at first and on reloads, while installedEntry builds the row again when
 * the stream reports a single app. The page is wrapped in needsEngine, so nothing is requested
 * while the engine is off.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { router } from '../../platform/router'
import { Icon } from '../../shell/look/Icon'
import { Page } from '../../shell/pages/Page'
import type { App } from '../records'
import { Apps } from './Apps'
import { AppTable } from './AppTable'
import { createAppList } from './appList'
import { installedEntry } from './appState'
import { needsEngine } from './EngineGate'

/**
 * A failure of getApps still rejects the whole load; just the marketplace half falls back to an
 * empty list.
 */
const load = async () => {
  // The installed apps are listed even while the marketplace is out of reach.
  const [apps, offers] = await Promise.all([Apps.getApps(), Apps.getAppsFromMarketplace().catch((): App[] => [])])
  const offered = new Map(offers.map((offer) => [offer.id, offer]))
  return apps.map((app) => installedEntry(app, offered.get(app.id)))
}

export const InstalledApps = needsEngine(() => {
  // There is no afterRemoval here, so an uninstalled app's row disappears.
  const list = createAppList({ load, entryOf: installedEntry })
  return (
    <Page
      title={t('Apps')}
      actions={
        <>
          <button type="button" class="pn-button" onClick={() => router.go('marketplace')}>
            <Icon name="cloud-plus" />
            {t('Marketplace_view_marketplace')}
          </button>
          <Show when={settings.get('Apps_Framework_Development_Mode') === true}>
            <button type="button" class="pn-button" onClick={() => router.go('app-install')}>
              <Icon name="upload" />
              {t('Upload_app')}
            </button>
          </Show>
        </>
      }
    >
      <AppTable label={t('Apps')} list={list} route="app-manage" />
    </Page>
  )
})
