/*
 * Keeps at most one alert in a module-wide reactive variable and draws it as a bar. `open` and
 * `close` write the variable, and the template's view reads it and redraws. While a bar is drawn,
 * its height is published to the rest of the page as a CSS variable.
 */
import { onCleanup, Show } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import type { IconName } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { Markup } from '../../platform/markup'
import { afterFlush, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { template, within } from '../../platform/templates'
import { Icon } from '../look/Icon'
import './alerts.css'

export interface Alert {
  title?: string
  text?: string
  /**
   * Drawn below `text`, not instead of it.
   */
  html?: string
  icon?: IconName
  /** Each adds a class "pn-alerts--…". */
  modifiers?: string[]
  /** Makes the bar clickable. */
  action?: () => void
  /**
   * Leaving it out counts as true: only false hides the close button.
   */
  closable?: boolean
  /** Runs once, unless another alert takes its place. */
  onClose?: () => void
}

const shown = new ReactiveVar<Alert | undefined>(undefined)

/** A single banner at the top of the page. */
export const alerts = {
  /** Reactive. */
  current: () => shown.get(),

  open(alert: Alert) {
    alerts.close(false)
    shown.set(alert)
  },

  close(tell = true) {
    // Read without tracking, so that a computation that closes the alert doesn't come to depend on
    // it.
    const alert = nonreactive(() => shown.get())
    if (!alert) return
    shown.set(undefined)
    // The variable is already cleared here, so an alert that the callback opens is not wiped by
    // this call.
    if (tell && alert.onClose) afterFlush(alert.onClose)
  },
}

/** The banner pushes the page down, and the toasts must follow. */
const publishHeight = (bar: HTMLElement) => {
  const { style } = document.documentElement
  // The observer also reports once when it starts to observe, so the first height needs no call of
  // its own.
  const sizes = new ResizeObserver(() => style.setProperty('--banner', `${bar.offsetHeight}px`))
  sizes.observe(bar)
  onCleanup(() => {
    sizes.disconnect()
    // Otherwise the last height would outlive the bar.
    style.removeProperty('--banner')
  })
}

/**
 * Without an action, `join` turns undefined into an empty string: the modifier "red" gives
 * "pn-alerts pn-alerts--red " with a harmless space at the end.
 */
const classOf = ({ modifiers = [], action }: Alert) =>
  ['pn-alerts', ...modifiers.map((word) => `pn-alerts--${word}`), action && 'pn-alerts--has-action'].join(' ')

const Bar = (alert: Alert) => (
  <div
    ref={publishHeight}
    class={classOf(alert)}
    role="status"
    data-popover="popover"
    onClick={within('.js-action', () => alert.action?.())}
  >
    <Show when={alert.icon}>
      {(icon) => (
        <div class="pn-alerts__big-icon js-action">
          <Icon name={icon()} />
        </div>
      )}
    </Show>
    <Dynamic component={alert.action ? 'button' : 'div'} class="pn-alerts__content js-action">
      <Show when={alert.title}>
        <div class="pn-alerts__title">{alert.title}</div>
      </Show>
      <div class="pn-alerts__line">{alert.text}</div>
      <Markup html={alert.html} />
    </Dynamic>
    <Show when={alert.closable !== false}>
      <button type="button" class="pn-alerts__icon js-close" aria-label={t('Close')} onClick={() => alerts.close()}>
        <Icon name="plus" class="pn-alerts__icon--close" />
      </button>
    </Show>
  </div>
)

/** The page includes it by name, so that it loads only with a feature that shows alerts. */
const AlertBar = template('alerts', {
  setup: () => {
    onCleanup(accounts.onLogout(() => alerts.close(false)))
    return {}
  },
  // `keyed` passes the alert itself instead of an accessor, and builds a new bar when another
  // alert object takes over.
  view: () => (
    <Show when={shown.get()} keyed>
      {(alert) => <Bar {...alert} />}
    </Show>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    alerts: typeof AlertBar
  }
}
