/*
 * Draws the bar that switches tabs. It keeps no state: a press reports the tab's id to the parent,
 * which passes the open tab back in. The tabs other than the news get a count of 0, which draws no
 * badge.
 */
import { For } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { Icon } from '../../shell/look/Icon'
import type { Tab } from './names'
import { Unread } from './Unread'

/**
 * Without "as const" the ids would be plain strings, which the callback's Tab parameter refuses.
 */
const tabs = [
  { id: 'home', label: 'Home', icon: 'home' },
  { id: 'discussions', label: 'DISCUSSIONS', icon: 'chat' },
  { id: 'discover', label: 'DISCOVER', icon: 'compass' },
  { id: 'news', label: 'NEWS', icon: 'news' },
] as const

export const Footer = (props: { currentTab: Tab; onCurrentTabChange: (tab: Tab) => void; numberArticle: number }) => (
  <nav class="customer-footer">
    <For each={tabs}>
      {({ id, label, icon }) => (
        <button
          type="button"
          aria-current={id === props.currentTab ? 'page' : undefined}
          onClick={() => props.onCurrentTabChange(id)}
        >
          <Icon name={icon} />
          <span class="pn-line">{t(label)}</span>
          <Unread count={id === 'news' ? props.numberArticle : 0} />
        </button>
      )}
    </For>
  </nav>
)
