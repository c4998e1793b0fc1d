/*
 * Lays out the open panel beside a toolbar, both driven by the same `tabBar`: a button's click
 * toggles it there, and `ContextualBar` draws the template it then reports. Nothing is drawn in an
 * embedded layout.
 */
import { For, Show } from 'solid-js'
import { accounts } from '../../platform/accounts'
import { template } from '../../platform/templates'
import { Layout } from '../layoutSwitch'
import { ContextualBar, type ContextualBarData } from './ContextualBar'
import './panel.css'
import { TabBarButton } from './TabBarButton'

/** The side panel of an administration page, with a column of the page's buttons. */
export const FlexTabBar = template('flexTabBar', {
  setup: (data: ContextualBarData) => ({
    // Without a logged-in user the toolbar stays but is empty; the panel doesn't depend on this.
    buttons: () => (accounts.userId() ? data.tabBar.getButtons() : []),
  }),
  view: (bar, data) => (
    <Show when={!Layout.isEmbedded()}>
      <div class={`flex-tab-container ${data.tabBar.getState()}`}>
        <ContextualBar tabBar={data.tabBar} data={data.data} />
        <div class="flex-tab-bar" role="toolbar" aria-orientation="vertical">
          <For each={bar.buttons()}>
            {(button) => (
              <TabBarButton button={button} tabBar={data.tabBar} onClick={() => data.tabBar.toggle(button)} />
            )}
          </For>
        </div>
      </div>
    </Show>
  ),
})
