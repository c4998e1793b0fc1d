/*
 * Draws the descriptive part of an app's page from the entry and the APIs that its parent has
 * loaded. Sections for categories, bundles and APIs appear only if there is something to list,
 * while contact and details are drawn for every app. The one request made from here is for the
 * apps of a bundle; the rest follows the props as the parent updates them.
 */
import { createSignal, For, Show } from 'solid-js'
import { isEmail } from '../../foundation/network/isEmail'
import { absoluteURL } from '../../platform/host'
import { safeAddress } from '../../platform/markup'
import { FormSection } from '../../shell/forms/FormSection'
import type { App, AppApi, AppEntry, Bundle } from '../records'
import { Apps } from './Apps'
import { handleAPIError } from './appActions'
import { curl } from './curl'
import { AppControls, AppIcon, Categories } from './pieces'
import type { Translate } from './translator'

const Contact = (props: { title: string; address?: string; mayBeEmail?: boolean }) => {
  // The address can be asserted here because isMail is called only inside the Show, which needs
  // one.
  const isMail = () => props.mayBeEmail && isEmail(props.address!)
  return (
    <Show when={props.address}>
      <div>
        <h3 class="pn-input__label">{props.title}</h3>
        <a
          href={isMail() ? `mailto:${props.address}` : safeAddress(props.address)}
          target={isMail() ? undefined : '_blank'}
          rel="noopener noreferrer"
        >
          {props.address}
        </a>
      </div>
    </Show>
  )
}

const BundleRow = (props: { bundle: Bundle }) => {
  const [apps, setApps] = createSignal<App[]>([])
  // Asked once, when the row is created. At most four apps are kept, for the icons and the names
  // alike; if the request fails, the row still shows the bundle's name.
  Apps.getAppsOnBundle(props.bundle.bundleId).then((all) => setApps(all.slice(0, 4)), handleAPIError)
  const names = () => apps().map(({ name }) => name)
  return (
    <div class="app-bundle">
      <div class="app-bundle__icons">
        <For each={apps()}>{(app) => <AppIcon app={app} />}</For>
      </div>
      <div>
        <h3 class="pn-input__label">{props.bundle.bundleName}</h3>
        <p class="pn-input__description">{names().join(', ')}</p>
      </div>
    </div>
  )
}

const Api = (props: { api: AppApi }) => {
  // The example is spread first, so that the real root, path and method win over fields of the
  // same name. A method without an example adds nothing and still gets its command.
  const command = (method: string) =>
    curl({ ...props.api.examples?.[method], root: absoluteURL(), path: props.api.computedPath, method })
  // With the methods get and post, the heading starts with GET|POST and two commands follow.
  return (
    <div class="app-api">
      <h3 class="pn-input__label">
        {props.api.methods.join('|').toUpperCase()} {props.api.path}
      </h3>
      <For each={props.api.methods}>{(method) => <pre class="pn-code">{command(method)}</pre>}</For>
    </div>
  )
}

/** All that an app's page tells of it, apart from its settings. */
export const AppDetails = (props: { app: AppEntry; apis: AppApi[]; translate: Translate }) => {
  // Taken out of the props once, so a later change of translate would go unnoticed. The app and
  // its APIs do change while the page is open and must be read through props.
  const { translate } = props
  return (
    <>
      <header class="app-head">
        <AppIcon app={props.app} />
        <div class="app-head__name">
          <h2>{props.app.name}</h2>
          <p>
            <Show when={props.app.author?.name}>by {props.app.author?.name} · </Show>
            Version {props.app.version}
          </p>
        </div>
        <AppControls app={props.app} install={Apps.updateApp} withStatus translate={translate} />
      </header>
      <Show when={props.app.categories?.length}>
        <FormSection title={translate('Categories')}>
          <Categories app={props.app} />
        </FormSection>
      </Show>
      <FormSection title={translate('Contact')}>
        <div class="app-contact">
          <Contact title={translate('Author_Site')} address={props.app.author?.homepage} />
          <Contact title={translate('Support')} address={props.app.author?.support} mayBeEmail />
        </div>
      </FormSection>
      <FormSection title={translate('Details')}>
        <div>
          <p class="pn-input__label">{props.app.summary}</p>
          <p>{props.app.description}</p>
        </div>
      </FormSection>
      <Show when={props.app.bundledIn?.length}>
        <FormSection title={translate('Bundles')}>
          <For each={props.app.bundledIn}>{(bundle) => <BundleRow bundle={bundle} />}</For>
        </FormSection>
      </Show>
      <Show when={props.apis.length}>
        <FormSection title={translate('Apis')}>
          <For each={props.apis}>{(api) => <Api api={api} />}</For>
        </FormSection>
      </Show>
    </>
  )
}
