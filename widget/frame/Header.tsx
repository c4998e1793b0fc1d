/*
 * Draws the bar at the top of the widget, with the alerts below it. The small getters read the
 * route and the store whenever the markup calls them, so the bar follows both and keeps no state
 * of its own. Agent details and the queue text depend on the chat route; elsewhere the given title
 * shows.
 */
import { For, Show } from 'solid-js'
import { Avatar } from '../controls/Avatar'
import { IconButton } from '../controls/Button'
import { minimize, openWindow } from '../host/window'
import { t } from '../languages/translate'
import { isPopout } from '../server/address'
import { alerts, dismissAlert } from '../state/alerts'
import { modal } from '../state/dialogs'
import { path } from '../state/router'
import { setState, state } from '../state/store'

const inChat = () => path() === '/'
/**
 * Undefined outside the chat, which takes the avatar, the name and both contact lines away
 * together.
 */
const agent = () => (inChat() ? state.agent : undefined)
const email = () => agent()?.emails?.[0]?.address
/**
 * With `||`, an empty number also gives way to the custom field.
 */
const phone = () => agent()?.phone?.[0]?.phoneNumber || agent()?.customFields?.phone
/**
 * A missing queue entry counts as spot 0, so the waiting text needs spot 1 or higher. An agent's
 * name still wins over it.
 */
const isQueued = () => inChat() && (state.queueInfo?.spot ?? 0) > 0

const toggleSound = () => setState({ sound: { ...state.sound, enabled: !state.sound.enabled } })

/**
 * An open dialog makes all of this inert, alerts included. The large layout needs both email and
 * phone; with one of them, the filter drops the empty line.
 */
export const Header = (props: { title: string }) => (
  <header inert={!!modal()}>
    <div class="header" classList={{ 'header--large': !!(email() && phone()) }}>
      <Show when={agent()?.username}>
        <Avatar username={agent()?.username} status={agent()?.status} />
      </Show>
      <div class="header__content">
        <h1>{agent()?.name || (isQueued() ? t('Waiting queue...') : props.title)}</h1>
        <For each={[email(), phone()].filter(Boolean)}>
          {(line) => (
            <p>
              <bdi>{line}</bdi>
            </p>
          )}
        </For>
      </div>
      <div class="header__actions">
        <IconButton
          icon={state.sound.enabled ? 'bell' : 'bellOff'}
          label={state.sound.enabled ? t('Disable notifications') : t('Enable notifications')}
          tooltip={state.sound.enabled ? t('Sound is on') : t('Sound is off')}
          onClick={toggleSound}
        />
        <Show when={!isPopout}>
          <IconButton icon="arrowDown" label={t('Minimize chat')} tooltip={t('Minimize chat')} onClick={minimize} />
        </Show>
        <Show when={!isPopout && !state.expanded}>
          <IconButton icon="newWindow" label={t('Expand chat')} tooltip={t('Expand chat')} onClick={openWindow} />
        </Show>
      </div>
    </div>
    <For each={alerts()}>
      {(alert) => (
        <div role="alert" class={`alert alert--${alert.tone}`}>
          <span>{alert.text()}</span>
          <Show when={!alert.hideCloseButton}>
            <IconButton icon="close" label={t('Dismiss this alert')} onClick={() => dismissAlert(alert.id)} />
          </Show>
        </div>
      )}
    </For>
  </header>
)
