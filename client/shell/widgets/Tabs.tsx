/*
 * Draws a strip of tabs and reports which one the user chooses. The choice is the caller's `value`
 * where there is one, and otherwise the strip's own `active`. A click runs `choose`, which records
 * the tab and then calls `onChange`; key presses on the strip go to `step`.
 */
import { For } from 'solid-js'
import { ReactiveVar } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import { step } from '../overlays/focus'

interface Tab {
  label: string
  value: string
  /** Whether it is chosen at first. */
  active?: boolean
  /**
   * The tab is left out while this returns false; without it the tab is always there.
   */
  condition?: () => boolean
}

interface Strip {
  tabs: Tab[]
  /** The chosen tab, where the caller can change it too. */
  value?: string
  /**
   * Called with the value of the new tab, but not for a click on the one already chosen.
   */
  onChange: (value: string) => void
}

/** A strip of tabs; the page below it is the caller's. */
export const Tabs = template('tabs', {
  setup: (data: Strip) => {
    // Read once, at setup. If no tab is marked, it starts undefined, and no tab is chosen unless
    // the caller gives a `value`.
    const active = new ReactiveVar(data.tabs.find((tab) => tab.active)?.value)
    const isActive = (tab: Tab) => tab.value === (data.value ?? active.get())
    return {
      tabs: () => data.tabs.filter(({ condition }) => !condition || condition()),
      isActive,

      choose(tab: Tab) {
        if (isActive(tab)) return
        active.set(tab.value)
        data.onChange(tab.value)
      },

      // The children of the strip are its tab buttons in the order drawn, so they can serve as the
      // elements to step through.
      move: (event: KeyboardEvent & { currentTarget: Element }) =>
        step(event, [...event.currentTarget.children] as HTMLElement[], 'row'),
    }
  },
  view: ({ tabs, isActive, choose, move }) => (
    <div class="tabs" role="tablist" onKeyDown={move}>
      <For each={tabs()}>
        {(tab) => (
          <button
            type="button"
            role="tab"
            class="tab"
            classList={{ active: isActive(tab) }}
            data-value={tab.value}
            aria-selected={isActive(tab)}
            onClick={() => choose(tab)}
          >
            {tab.label}
          </button>
        )}
      </For>
    </div>
  ),
})
