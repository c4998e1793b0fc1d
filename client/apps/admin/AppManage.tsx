/*
 * Shows the page of one app, whether it is installed or only offered by the marketplace. An app is
 * looked for among the installed ones first and in the marketplace second; what is found decides
 * the route and whether settings, APIs and a newer offer are loaded too. Events about the app and
 * a restored connection start the same load again, so the page follows installs, updates and
 * status changes made elsewhere. The settings form lives beside the app's details and is saved
 * from the page's header.
 */
import { Key } from '@solid-primitives/keyed'
import { createSignal, Match, onCleanup, Show, Switch } from 'solid-js'
import { CachedCollectionManager } from '../../foundation/data/cachedCollections'
import { t } from '../../foundation/language/texts'
import type { EventName } from '../../foundation/network/streams'
import { latest } from '../../platform/requests'
import { router } from '../../platform/router'
import { Form } from '../../shell/forms/Form'
import { FormSection } from '../../shell/forms/FormSection'
import { SubmitButton } from '../../shell/forms/SubmitButton'
import { Page, PageContent } from '../../shell/pages/Page'
import { Loading } from '../../shell/widgets/Loading'
import { ToolButton } from '../../shell/widgets/ToolButton'
import { AppEvents } from '../events'
import type { AppApi, AppEntry } from '../records'
import { AppDetails } from './AppDetails'
import { Apps, onAppEvent } from './Apps'
import { errorText, handleAPIError } from './appActions'
import { createAppSettings } from './appSettings'
import { installedEntry, offeredEntry } from './appState'
import { needsEngine } from './EngineGate'
import { ErrorBlock } from './pieces'
import { SettingField } from './SettingField'
import { translatorFor } from './translator'

/**
 * Gives undefined for an app that isn't installed. On the marketplace's route the list of
 * installed apps is asked first; on other routes the app is requested at once, and findApp turns a
 * 404 into undefined.
 */
const findInstalled = async (appId: string) => {
  // Most of the marketplace's apps are not installed, and the browser logs the 404 for each as an error.
  if (router.name() === 'marketplace-app' && !(await Apps.getApps()).some(({ id }) => id === appId)) return
  return Apps.findApp(appId)
}

/**
 * The version matters only for the marketplace's answer, as an installed app has its own.
 */
const findApp = async (appId: string, version?: string) => {
  const installed = await findInstalled(appId)
  return installed ? installedEntry(installed) : offeredEntry(await Apps.getAppFromMarketplace(appId, version))
}

/** Loads an app, keeps it current, and moves to the route that fits it: an installed app's, or the marketplace's. */
const followApp = (appId: string) => {
  const version = router.query('version')
  const [app, setApp] = createSignal<AppEntry>()
  const [apis, setApis] = createSignal<AppApi[]>([])
  const [error, setError] = createSignal<unknown>()
  // The name is passed as a function because the app hasn't been loaded yet.
  const settings = createAppSettings(appId, () => app()?.name)
  const requests = {
    app: latest(findApp),
    apis: latest(Apps.getAppApis),
    offer: latest(Apps.getLatestAppFromMarketplace),
  }

  const show = (found: AppEntry) => {
    setError(undefined)
    // What the marketplace said stays until it has answered again, so that the page doesn't jump.
    setApp({ ...app(), ...found })
    // If an app is installed while its marketplace page is open, the next load finds it installed
    // and moves to app-manage. Replacing the address keeps the old route out of the history.
    const route = found.installed ? 'app-manage' : 'marketplace-app'
    if (router.name() !== route) router.go(route, { appId }, {}, { replace: true })
    // What follows concerns installed apps alone.
    if (!found.installed) return
    settings.load()
    requests.apis.run(appId).then(setApis, handleAPIError)
    // Sets a fresh entry instead of merging, so what was kept from an earlier offer gives way to
    // the new answer. If the marketplace doesn't offer the app, offer is undefined.
    requests.offer.run(appId, found.version).then((offer) => setApp(installedEntry(found, offer)), handleAPIError)
  }
  // What is shown already stays if it can't be loaded again.
  const loadApp = () => requests.app.run(appId, version).then(show, app() ? handleAPIError : setError)
  loadApp()

  // The stream reports on every app, so events with another id are dropped.
  const on = (event: EventName<'apps'>, handler: () => void) => onAppEvent(event, (id) => id === appId && handler())
  on(AppEvents.APP_ADDED, loadApp)
  on(AppEvents.APP_UPDATED, loadApp)
  on(AppEvents.APP_STATUS_CHANGE, loadApp)
  on(AppEvents.APP_SETTING_UPDATED, settings.load)
  on(AppEvents.APP_REMOVED, () => router.go('apps'))
  // Events may have been missed while the connection was down. onReconnect returns the function
  // that ends the listening, which runs when the page goes.
  onCleanup(CachedCollectionManager.onReconnect(loadApp))

  // The error has to be cleared first, as it comes before everything else in the page's Switch;
  // Loading shows until the answer is there.
  const retry = () => {
    setError(undefined)
    loadApp()
  }

  return { app, apis, error, retry, settings }
}

const AppPage = (props: { appId: string }) => {
  const { app, apis, error, retry, settings } = followApp(props.appId)
  const translate = translatorFor(props.appId)
  // Key matches settings by id, so a field stays in place when a reload brings new objects for the
  // same settings.
  return (
    <Page
      title={t('App_Details')}
      actions={
        <>
          <Show when={app()?.installed}>
            <Show when={!settings.isPristine()}>
              <button type="button" class="pn-button" onClick={settings.form.reset}>
                {translate('Cancel')}
              </button>
            </Show>
            <SubmitButton form={settings.form} text={translate('Save_changes')} disabled={settings.isPristine()} />
          </Show>
          <ToolButton
            icon="cross"
            label={t('Close')}
            onClick={() => router.go(router.name() === 'marketplace-app' ? 'marketplace' : 'apps')}
          />
        </>
      }
    >
      <PageContent>
        <Switch fallback={<Loading />}>
          <Match when={error()}>
            <ErrorBlock text={errorText(error())} onRetry={retry} />
          </Match>
          <Match when={app()}>
            {(app) => (
              <div class="pn-column app-page">
                <AppDetails app={app()} apis={apis()} translate={translate} />
                <Show when={settings.list().length}>
                  <Form form={settings.form}>
                    <FormSection title={translate('Settings')}>
                      <Key each={settings.list()} by="id">
                        {(setting) => (
                          <SettingField
                            setting={setting()}
                            translate={translate}
                            {...settings.form.field(setting().id)}
                          />
                        )}
                      </Key>
                    </FormSection>
                  </Form>
                </Show>
              </div>
            )}
          </Match>
        </Switch>
      </PageContent>
    </Page>
  )
}

/**
 * AppPage reads its id once, when it is created. With keyed, another id disposes of the page, its
 * listeners included, and builds a new one; without it the old app would stay on the screen.
 */
export const AppManage = needsEngine((props: { appId: string }) => (
  <Show when={props.appId} keyed>
    {(appId) => <AppPage appId={appId} />}
  </Show>
))
