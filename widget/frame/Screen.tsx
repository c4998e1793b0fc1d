import '../controls/controls.css'
import './frame.css'
import { type Component, createEffect, createMemo, createSignal, on, Show } from 'solid-js'
import { Icon } from '../controls/Icon'
import { isClosed } from '../host/popout'
import type { Theme } from '../host/protocol'
import { minimize, restore } from '../host/window'
import { isPopout } from '../server/address'
import { showFailure } from '../state/alerts'
import { modal } from '../state/dialogs'
import { path } from '../state/router'
import { state } from '../state/store'
import { Header } from './Header'
import { ModalDialog } from './ModalDialog'
import { mainTitle, titles } from './titles'

const title = () => titles[path()]()

const theme = (): Theme =>
  path() === '/leave-message'
    ? { color: state.config.theme.offlineColor }
    : { ...state.iframe.theme, color: state.iframe.theme.color || state.config.theme.color }

/** Whether white can hardly be read on the colour. */
const isLight = (color = '') => {
  const canvas = document.createElement('canvas').getContext('2d')!
  // The canvas writes most colours as #rrggbb, whichever way they were given.
  canvas.fillStyle = color
  const [red, green, blue] = String(canvas.fillStyle)
    .match(/\w\w/g)!
    .map((part) => (Number.parseInt(part, 16) / 255) ** 2)
  return 0.21 * red + 0.72 * green + 0.07 * blue > 0.3
}

/** The current route's screen. Its code loads once the widget is open; until it is here, the last screen stays. */
const createBody = () => {
  const [body, setBody] = createSignal<Component>()
  createEffect(() => {
    const wanted = path()
    // Every new connection brings a configuration, and with it another try for a screen that failed to load.
    if (isClosed() || !state.config) return
    import('../screens/screens').then(({ screens }) => path() === wanted && setBody(() => screens[wanted]), showFailure)
  })
  return body
}

/** Keeps Tab inside a widget that covers the host page. */
const wrapAround = (event: KeyboardEvent & { currentTarget: HTMLElement }) => {
  const stops = [...event.currentTarget.querySelectorAll<HTMLElement>(':enabled, a[href], [tabindex="0"]')].filter(
    (stop) => stop.tabIndex >= 0 && stop.offsetParent && !stop.closest('[inert]'),
  )
  if (event.shiftKey) stops.reverse()
  if (event.target !== stops.at(-1) && !(event.shiftKey && event.target === event.currentTarget)) return
  event.preventDefault()
  stops[0].focus()
}

/** The frame around every screen, and the button that stands in for it while the widget is closed. */
export const Screen = () => {
  const body = createBody()
  const hasLightColor = createMemo(() => isLight(theme().color))
  const fillsWindow = createMemo(() => isPopout || (state.expanded && !isClosed()))
  let inner: HTMLDivElement | undefined
  let chatButton: HTMLButtonElement | undefined

  createEffect(() => {
    document.title = title()
  })
  // Closing hides the control that had the focus. After opening, Tab from the button would leave the widget.
  createEffect(
    on(createMemo(isClosed), (closed) => {
      if (!document.hasFocus()) return
      if (closed) chatButton?.focus()
      else if (!inner?.contains(document.activeElement)) inner?.focus()
    }),
  )

  return (
    <div
      class="screen"
      classList={{ 'screen--full': fillsWindow(), 'screen--light': hasLightColor() }}
      style={{
        '--color': theme().color || undefined,
        '--font-color': theme().fontColor || undefined,
        '--icon-color': theme().iconColor || undefined,
      }}
    >
      <div
        ref={inner}
        class="screen__inner"
        tabIndex={-1}
        hidden={isClosed()}
        onKeyDown={(event) => event.key === 'Tab' && fillsWindow() && !isPopout && wrapAround(event)}
      >
        <Header title={title()} />
        <div class="screen__body" inert={!!modal()}>
          <Show when={body()} keyed>
            {(Body) => <Body />}
          </Show>
        </div>
        <Show when={!isClosed() && modal()} keyed>
          {(dialog) => <ModalDialog dialog={dialog} />}
        </Show>
      </div>
      <button
        ref={chatButton}
        type="button"
        class="screen__chat-button"
        hidden={fillsWindow()}
        aria-label={[path() === '/gdpr' ? mainTitle() : title(), state.unread].filter(Boolean).join(' ')}
        aria-expanded={!isClosed()}
        onClick={() => (isClosed() ? restore() : minimize())}
      >
        <Show when={state.unread}>
          <span class="screen__badge" translate="no">
            {state.unread}
          </span>
        </Show>
        <Icon name={isClosed() ? 'chat' : 'close'} />
      </button>
    </div>
  )
}
