/*
 * Draws the parts that show an app: its icon, its categories, the controls to install or update
 * it, and an error panel with a retry. The controls ask `appButtonProps` and `appStatusSpanProps`
 * what to offer for the app's present state, so no rule about states is kept here. A click runs
 * the caller's `install`, and the outcome goes to `warnStatusChange` or `handleAPIError`.
 */
import { For, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { oneAtATime } from '../../platform/requests'
import { Icon } from '../../shell/look/Icon'
import { LoadFailed } from '../../shell/widgets/LoadFailed'
import type { App, AppEntry } from '../records'
import { handleAPIError, triggerAppPopoverMenu, warnStatusChange } from './appActions'
import { appButtonProps, appStatusSpanProps } from './appState'
import type { Translate } from './translator'

export const AppIcon = (props: { app: App }) => {
  // A function, so that the picture follows a changed app. Raw base64 data comes first and is
  // taken for a PNG; otherwise `iconFileContent` is the address as it stands.
  const source = () =>
    props.app.iconFileData ? `data:image/png;base64,${props.app.iconFileData}` : props.app.iconFileContent
  return <img class="app-icon" alt="" src={source()} />
}

export const Categories = (props: { app: App }) => (
  <ul class="pn-chips">
    <For each={props.app.categories}>{(category) => <li class="pn-label">{category}</li>}</For>
  </ul>
)

/** The button that installs or updates an app, its status, and its menu. */
export const AppControls = (props: {
  app: AppEntry
  install: (appId: string, version?: string) => Promise<App>
  /** Shows the status also beside a button. */
  withStatus?: boolean
  translate?: Translate
}) => {
  const translate = props.translate ?? t
  // The failure handler is the second argument of `then`, so it gets what `install` rejects with,
  // but not an error thrown by `warnStatusChange`.
  const installing = oneAtATime(({ id, name, marketplaceVersion }: AppEntry) =>
    props.install(id, marketplaceVersion).then(({ status }) => warnStatusChange(name, status), handleAPIError),
  )
  // An app that has a button shows its status only if the caller asks for it by `withStatus`;
  // without a button the status stands in its place.
  return (
    <div class="app-controls">
      <Show when={appButtonProps(props.app)}>
        {(button) => (
          <button
            type="button"
            class={`pn-button pn-button--primary pn-button--small js-${button().action}`}
            disabled={installing.running()}
            onClick={() => installing.run(props.app)}
          >
            <Show when={installing.running()} fallback={<Icon name={button().icon} />}>
              <Icon name="loading" class="app-controls__spinner" />
            </Show>
            {translate(button().label)}
          </button>
        )}
      </Show>
      <Show when={(props.withStatus || !appButtonProps(props.app)) && appStatusSpanProps(props.app)}>
        {(status) => (
          <span class="app-status" data-type={status().type}>
            <Icon name={status().icon} />
            {translate(status().label)}
          </span>
        )}
      </Show>
      <Show when={props.app.installed}>
        <button
          type="button"
          class="pn-tool js-menu"
          aria-label={t('Options')}
          aria-haspopup="menu"
          onClick={(event) => triggerAppPopoverMenu(props.app, event.currentTarget)}
        >
          <Icon name="menu" />
        </button>
      </Show>
    </div>
  )
}

export const ErrorBlock = (props: { text?: string; onRetry: () => void }) => (
  <LoadFailed
    error={new Error(props.text ?? 'Sadly, an error has occured while loading this page.')}
    onRetry={props.onRetry}
  />
)
