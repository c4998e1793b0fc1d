/*
 * Draws one button of a tab bar from its description, with an icon, a title and perhaps a badge.
 * The class and the badge may be functions, which are called while drawing. The tab bar tells
 * whether the button is active, and a click goes to the caller's `onClick`.
 */
import { Show } from 'solid-js'
import { isRepeated } from '../../platform/doubleClicks'
import { Icon } from '../look/Icon'
import { type ParlonetTabBar, type TabButton, titleOf } from '../TabBar'

export const TabBarButton = (props: { button: TabButton; tabBar: ParlonetTabBar; onClick: () => void }) => {
  // The fallback keeps the word "undefined" out of the class attribute when the button has no
  // class.
  const state = () => (typeof props.button.class === 'function' ? props.button.class() : props.button.class) || ''
  const isActive = () => props.tabBar.isActive(props.button)
  // Undefined without a badge function or when that returns nothing. The label is then the title
  // alone, while a title "Members" with a badge "3" reads "Members 3".
  const badge = () => props.button.badge?.()?.body
  return (
    <button
      type="button"
      class={`pn-tool tab-button ${state()} ${isActive() ? 'active' : ''}`}
      data-id={props.button.id}
      title={titleOf(props.button)}
      aria-label={[titleOf(props.button), badge()].filter(Boolean).join(' ')}
      aria-expanded={props.button.action ? undefined : isActive()}
      // The second click of a double click must not close what the first has opened.
      onClick={(event) => !isRepeated(event) && props.onClick()}
    >
      <Show when={props.button.icon}>{(icon) => <Icon name={icon()} />}</Show>
      <Show when={badge()}>
        {(body) => (
          <span class="badge badge--dm" translate="no">
            {body()}
          </span>
        )}
      </Show>
    </button>
  )
}
