import { mergeProps, onCleanup, Show } from 'solid-js'
import type { IconName } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { autorun, computed } from '../../platform/reactivity'
import { Include, isTemplateLoaded, provide, template, whenDrawn, within } from '../../platform/templates'
import { borrowFocus } from '../overlays/focus'
import { awaitField, EnterPanel, focusedElement, takeFocus } from '../overlays/keptKeys'
import type { ParlonetTabBar } from '../TabBar'
import { PanelHeader } from './PanelHeader'

export interface ContextualBarData {
  tabBar: ParlonetTabBar
  /** For whatever panel is open. */
  data?: object
}

/** The open panel beside a room or an administration page. */
export const ContextualBar = template('contextualBar', {
  view: (_, data: ContextualBarData) => (
    <Show when={data.tabBar.getTemplate()}>
      <Frame {...data} />
    </Show>
  ),
})

/** Not one that a card covers, or another view. */
const firstField = ':is(input[type=text], textarea):not([inert] *)'

const Frame = (props: ContextualBarData) => {
  let frame!: HTMLElement
  const heading = () => (props.tabBar.getData() ?? {}) as { icon?: IconName; label?: string; description?: string }
  const title = () => heading().label && t(heading().label!)
  const close = () => props.tabBar.close()
  // Merged key by key, so that a panel which reads `rid` doesn't update for a new title.
  const data = mergeProps({ tabBar: props.tabBar }, heading, () => props.data)

  /**
   * A new panel starts at its top with its field focused, except on phones, where the keyboard would cover half of it.
   */
  const enter = () => {
    frame.querySelector('.contextual-bar__content')!.scrollTo(0, 0)
    const field = matchMedia('(hover: hover)').matches && frame.querySelector<HTMLElement>(firstField)
    const focused = document.activeElement as HTMLElement
    // Without a control, the focus only rests in the panel.
    const hasFocus = frame.contains(focused) && focused.tabIndex >= 0
    if (!hasFocus) takeFocus(field || frame)
  }
  provide(EnterPanel, () => {
    const focused = focusedElement()
    // Unless the user has gone on to something else.
    if (focused === document.body || frame.contains(focused)) enter()
  })
  borrowFocus(
    () => frame,
    () => drawn() || takeFocus(frame),
  )
  const drawn = computed(() => isTemplateLoaded(props.tabBar.getTemplate()) && props.tabBar.getTemplate())
  autorun(() => {
    props.tabBar.asked.depend()
    const arrive = awaitField()
    onCleanup(arrive)
    if (!drawn()) return
    whenDrawn(() => {
      enter()
      arrive()
    })
  })

  return (
    <aside
      ref={frame}
      class="contextual-bar"
      tabIndex={-1}
      aria-label={title()}
      style={{ '--panel-width': props.tabBar.width.get() && `${props.tabBar.width.get()}px` }}
      onClick={within('.js-close', close)}
    >
      <PanelHeader icon={heading().icon} title={title()} description={heading().description} onClose={close} />
      <section class={`contextual-bar__content flex-tab ${props.tabBar.getId() ?? ''}`}>
        <Include name={props.tabBar.getTemplate()} data={data} />
      </section>
    </aside>
  )
}
