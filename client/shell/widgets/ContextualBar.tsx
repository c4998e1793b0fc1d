import { Show } from 'solid-js'
import type { IconName } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { autorun } from '../../platform/reactivity'
import { Include, template, whenDrawn, within } from '../../platform/templates'
import { borrowFocus } from '../overlays/focus'
import type { ParlonetTabBar } from '../TabBar'
import { BlockIcon } from './BlockIcon'

interface Beside {
  tabBar: ParlonetTabBar
  /** For whatever panel is open. */
  data?: object
}

/** The panel beside a room. */
export const ContextualBar = template('contextualBar', {
  view: (_, data: Beside) => (
    <Show when={data.tabBar.getTemplate()}>
      <Panel {...data} />
    </Show>
  ),
})

const Panel = (props: Beside) => {
  let panel!: HTMLElement
  const title = () => props.tabBar.getData() as { icon?: IconName; label?: string; description?: string } | undefined

  /** Each new panel begins at its top, ready to be typed in; but a phone would lay its keyboard over half of it. */
  const enter = () => {
    panel.querySelector('.contextual-bar__content')!.scrollTo(0, 0)
    if (matchMedia('(hover: hover)').matches) panel.querySelector<HTMLElement>('input[type=text]')?.focus()
  }
  borrowFocus(
    () => panel,
    () => {},
  )
  autorun(() => {
    props.tabBar.getTemplate()
    whenDrawn(enter)
  })

  return (
    <aside
      ref={panel}
      class="contextual-bar"
      style={{ '--panel-width': props.tabBar.width.get() && `${props.tabBar.width.get()}px` }}
      onClick={within('.js-close', () => props.tabBar.close())}
    >
      <header class="contextual-bar__header">
        <Show when={title()}>
          {(title) => (
            <>
              <Show when={title().icon}>
                {(icon) => <BlockIcon icon={icon()} block="contextual-bar__header-icon" />}
              </Show>
              <div class="contextual-bar__header-data">
                <h2 class="contextual-bar__header-title">{title().label && t(title().label!)}</h2>
                <p class="contextual-bar__header-description">{title().description}</p>
              </div>
            </>
          )}
        </Show>
        <button type="button" class="contextual-bar__close js-close" aria-label={t('Close')}>
          <BlockIcon icon="plus" block="contextual-bar__header-close-icon" />
        </button>
      </header>
      <section class={`contextual-bar__content flex-tab ${props.tabBar.getId() ?? ''}`}>
        <Include
          name={props.tabBar.getTemplate()}
          data={{ tabBar: props.tabBar, ...props.tabBar.getData(), ...props.data }}
        />
      </section>
    </aside>
  )
}
