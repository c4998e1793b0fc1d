import { For } from 'solid-js'
import { ReactiveVar } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import { step } from '../overlays/focus'

interface Tab {
  label: string
  value: string
  /** Whether it is chosen at first. */
  active?: boolean
  condition?: () => boolean
}

interface Strip {
  tabs: Tab[]
  onChange: (value: string) => void
}

/** A strip of tabs; the page below it is the caller's. */
export const Tabs = template('tabs', {
  setup: (data: Strip) => {
    const active = new ReactiveVar(data.tabs.find((tab) => tab.active)?.value)
    return {
      tabs: () => data.tabs.filter(({ condition }) => !condition || condition()),
      isActive: (tab: Tab) => tab.value === active.get(),

      choose(tab: Tab) {
        if (tab.value === active.get()) return
        active.set(tab.value)
        data.onChange(tab.value)
      },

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
