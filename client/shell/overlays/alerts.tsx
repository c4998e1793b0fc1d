import { onCleanup, Show } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import type { IconName } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { Markup } from '../../platform/markup'
import { afterFlush, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { Include, type TemplateName, template, whenDrawn, within } from '../../platform/templates'
import { Icon } from '../look/Icon'

export interface Alert {
  title?: string
  text?: string
  html?: string
  icon?: IconName
  /** Drawn in place of title, text and markup, with `data`. */
  template?: TemplateName
  data?: object
  /** Each adds a class "pn-alerts--…". */
  modifiers?: string[]
  /** Makes the bar clickable. */
  action?: (event: MouseEvent, data?: object) => void
  closable?: boolean
  /** After how many ms it closes by itself. */
  timer?: number
  /** Runs once, unless another alert takes its place. */
  onClose?: () => void
  onRendered?: () => void
  onDestroyed?: () => void
  /** Loses its class "active" when the alert closes. */
  activeElement?: Element
}

const shown = new ReactiveVar<Alert | undefined>(undefined)
let timer: ReturnType<typeof setTimeout>

/** A single banner at the top of the page. */
export const alerts = {
  /** Reactive. */
  current: () => shown.get(),

  open(alert: Alert) {
    alerts.close(false)
    shown.set(alert)
    if (alert.timer) timer = setTimeout(() => alerts.close(), alert.timer)
  },

  close(tell = true) {
    clearTimeout(timer)
    const alert = nonreactive(() => shown.get())
    if (!alert) return
    shown.set(undefined)
    alert.activeElement?.classList.remove('active')
    if (tell && alert.onClose) afterFlush(alert.onClose)
  },
}

/** The banner pushes the page down, and the toasts must follow. */
const publishHeight = (bar: HTMLElement) => {
  const { style } = document.documentElement
  const sizes = new ResizeObserver(() => style.setProperty('--banner', `${bar.offsetHeight}px`))
  sizes.observe(bar)
  onCleanup(() => {
    sizes.disconnect()
    style.removeProperty('--banner')
  })
}

const Bar = template('alerts', {
  setup: (alert: Alert) => {
    if (alert.onRendered) whenDrawn(alert.onRendered)
    onCleanup(() => alert.onDestroyed?.())
    return {
      look: () => (alert.modifiers ?? []).map((word) => `pn-alerts--${word}`).join(' '),
      act: (event: MouseEvent) => alert.action?.(event, alert.data),
      isClosable: () => alert.closable !== false,
    }
  },
  view: (bar, alert) => (
    <div
      ref={publishHeight}
      class="pn-alerts"
      classList={{ [bar.look()]: true, 'pn-alerts--has-action': Boolean(alert.action) }}
      role="status"
      data-popover="popover"
      onClick={within('.js-action', bar.act)}
    >
      <Show when={alert.icon}>
        {(icon) => (
          <div class="pn-alerts__big-icon js-action">
            <Icon name={icon()} />
          </div>
        )}
      </Show>
      <Dynamic component={alert.action ? 'button' : 'div'} class="pn-alerts__content js-action">
        <Show when={alert.template} fallback={<AlertText {...alert} />}>
          <Include name={alert.template} data={alert.data} />
        </Show>
      </Dynamic>
      <Show when={bar.isClosable()}>
        <button type="button" class="pn-alerts__icon js-close" aria-label={t('Close')} onClick={() => alerts.close()}>
          <Icon name="plus" class="pn-alerts__icon--close" />
        </button>
      </Show>
    </div>
  ),
})

const AlertText = (alert: Alert) => (
  <>
    <Show when={alert.title}>
      <div class="pn-alerts__title">{alert.title}</div>
    </Show>
    <div class="pn-alerts__line">{alert.text}</div>
    <Markup html={alert.html} />
  </>
)

export const AlertBar = () => (
  <Show when={shown.get()} keyed>
    {(alert) => <Bar {...alert} />}
  </Show>
)
