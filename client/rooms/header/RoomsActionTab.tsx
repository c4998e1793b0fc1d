/*
 * Fills the RoomsActionTab slot with three runs of buttons in a fixed order. The embedding page's
 * buttons come from the session and only fire a global event with their id. The room's buttons
 * come from the tab bar and are cut at size(): those before the cut are drawn in the header, the
 * rest become entries of the More menu. Both halves lead to the same press, so a button does the
 * same thing wherever it ends up.
 */
import { For, Show } from 'solid-js'
import { labelText, t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { computed, session } from '../../platform/reactivity'
import { fillSlot } from '../../platform/templates'
import { fireGlobalEvent } from '../../shell/embedding/embedding'
import { Icon } from '../../shell/look/Icon'
import { popover } from '../../shell/overlays/popover'
import { TabBar, type TabButton, titleOf } from '../../shell/TabBar'
import { TabBarButton } from '../../shell/widgets/TabBarButton'
import { ToolButton } from '../../shell/widgets/ToolButton'
import { isNarrow } from '../roomPanel'

/** The buttons at the end of a room's header: the embedding page's, the first few of the room's, and More. */
fillSlot('RoomsActionTab', {
  setup: (data) => {
    // Without a signed-in user the list is empty, which also hides More.
    const buttons = computed(() => (accounts.userId() ? data.tabBar.getButtons() : []))
    // On a narrow screen the cut is at 0, so the room's buttons all move into the menu.
    const size = () => (isNarrow() ? 0 : TabBar.size)
    // A button's own action takes precedence; only a button without one toggles its panel in the
    // tab bar.
    const press = (button: TabButton) => (button.action ? button.action() : data.tabBar.toggle(button))
    return {
      // Without toolbarButtons in the session this is an empty list of [id, button] pairs.
      outside: () => Object.entries(session.get('toolbarButtons')?.buttons ?? {}),
      shown: () => buttons().slice(0, size()),
      // With a size of 4, five buttons leave one for the menu, and four leave none and no More.
      hasMore: () => buttons().length > size(),
      press,
      // The items are collected at the click, so the menu holds the buttons and the cut as they
      // are at that moment.
      openMore({ currentTarget }: { currentTarget: HTMLElement }) {
        const items = buttons()
          .slice(size())
          .map((button) => ({ id: button.id, icon: button.icon, name: titleOf(button), action: () => press(button) }))
        popover.open({
          currentTarget,
          columns: [{ groups: [{ items }] }],
          direction: 'inverted',
          offsetVertical: currentTarget.offsetHeight + 10,
        })
      },
    }
  },
  view: (actions, data) => (
    <div class="pn-room-actions">
      <For each={actions.outside()}>
        {([id, { icon, i18nTitle }]) => (
          <ToolButton
            icon={icon}
            label={labelText(i18nTitle)}
            class="js-iframe-action"
            onClick={() => fireGlobalEvent('click-toolbar-button', { id })}
          />
        )}
      </For>
      <For each={actions.shown()}>
        {(button) => <TabBarButton button={button} tabBar={data.tabBar} onClick={() => actions.press(button)} />}
      </For>
      <Show when={actions.hasMore()}>
        <button
          type="button"
          class="pn-tool js-more"
          title={t('More')}
          aria-label={t('More')}
          aria-haspopup="menu"
          onClick={actions.openMore}
        >
          <Icon name="menu" />
        </button>
      </Show>
    </div>
  ),
})
