import { For, onCleanup, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { Markup } from '../../platform/markup'
import { nonreactive, ReactiveVar } from '../../platform/reactivity'
import { Icon } from '../look/Icon'

declare global {
  interface Window {
    /** Set by a page that embeds the client, or by a test, before it starts. */
    DISABLE_ANIMATION?: boolean
  }
}

const kinds = {
  success: 'checkmark-circled',
  info: 'info-circled',
  warning: 'warning',
  error: 'circle-cross',
} as const

interface Notice {
  kind: keyof typeof kinds
  text: string
  title?: string
}

const shown = new ReactiveVar<Notice[]>([])
const displayTime = window.DISABLE_ANIMATION ? 1 : 5000

const close = (notice: Notice) => shown.set(shown.get().filter((other) => other !== notice))

/** Showing the same toast again restarts its timer. */
const show = (kind: Notice['kind']) => (text: string, title?: string) => {
  const others = nonreactive(() => shown.get()).filter((notice) => notice.kind !== kind || notice.text !== text)
  shown.set([...others, { kind, text, title }])
}

/** Notices that close by themselves. Their texts are markup, so escape user input. */
export const toast = { success: show('success'), info: show('info'), warning: show('warning'), error: show('error') }

export const closeToasts = () => shown.set([])

export const closeErrorToasts = () => shown.set(nonreactive(() => shown.get()).filter(({ kind }) => kind !== 'error'))

const Toast = (props: { notice: Notice }) => {
  let element!: HTMLDivElement
  const timer = setInterval(() => {
    // No toast closes while the stack is hovered or focused.
    if (!element.closest('.pn-toasts:is(:hover, :focus-within)')) close(props.notice)
  }, displayTime)
  onCleanup(() => clearInterval(timer))
  return (
    <div
      ref={element}
      class={`pn-toast pn-toast--${props.notice.kind}`}
      role={props.notice.kind === 'error' ? 'alert' : 'status'}
    >
      <Icon name={kinds[props.notice.kind]} />
      <div class="pn-toast__body">
        <Show when={props.notice.title}>{(title) => <Markup class="pn-toast__title" html={title()} />}</Show>
        <Markup html={props.notice.text} />
      </div>
      <button type="button" class="pn-tool pn-tool--small" aria-label={t('Close')} onClick={() => close(props.notice)}>
        <Icon name="cross" />
      </button>
    </div>
  )
}

export const Toasts = () => (
  <div class="pn-toasts">
    <For each={shown.get()}>{(notice) => <Toast notice={notice} />}</For>
  </div>
)
