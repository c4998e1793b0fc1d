/*
 * Lists what the marketplace offers, each offer joined by id with the installed app's status and
 * version. Unlike a list of installed apps, it keeps a row when its app is uninstalled.
 */
import { t } from '../../foundation/language/texts'
import { Page } from '../../shell/pages/Page'
import { Apps } from './Apps'
import { AppTable } from './AppTable'
import { createAppList } from './appList'
import { offeredEntry } from './appState'
import { needsEngine } from './EngineGate'

const load = async () => {
  // Both answers are needed: without the installed apps, every offer would look uninstalled.
  const [offers, apps] = await Promise.all([Apps.getAppsFromMarketplace(), Apps.getApps()])
  const installed = new Map(apps.map((app) => [app.id, app]))
  return offers.map((offer) => offeredEntry(offer, installed.get(offer.id)))
}

export const Marketplace = needsEngine(() => {
  const list = createAppList({
    load,
    // An app without an offer gives undefined, which leaves the list as it is.
    entryOf: (app, offer) => offer && offeredEntry(offer, app),
    // Passing no app resets installed and status; the version goes back to the offered one.
    afterRemoval: (entry) => offeredEntry({ ...entry, version: entry.marketplaceVersion! }),
  })
  return (
    <Page title={t('Marketplace')}>
      <AppTable label={t('Marketplace')} list={list} route="marketplace-app" withDescription />
    </Page>
  )
})
