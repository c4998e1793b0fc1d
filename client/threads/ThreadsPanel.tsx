import { Show } from 'solid-js'
import type { MessageRecord } from '../foundation/data/records'
import { afterFlush, computed, ReactiveVar } from '../platform/reactivity'
import { template } from '../platform/templates'
import type { RoomPanelData } from '../rooms/roomPanel'
import { Thread } from './Thread'
import { ThreadList } from './ThreadList'
import './threads.css'

interface ThreadsData extends RoomPanelData {
  /** The thread to show in place of the list, when one was opened from the room. */
  mid?: string
  /** The reply to scroll to. */
  jump?: string
}

/** The room's threads: their list, with the chosen thread over it, or a single thread. */
const ThreadsPanel = template('threads', {
  setup: (data: ThreadsData) => {
    const chosen = new ReactiveVar<MessageRecord | undefined>(undefined)
    let opener: HTMLElement | undefined
    return {
      // The bar replaces its data as a whole, and the room stays the same.
      rid: data.rid,
      tmid: computed(() => data.mid ?? chosen.get()?._id),
      chosen: () => (data.mid ? undefined : chosen.get()),
      open(button: HTMLElement, parent: MessageRecord) {
        chosen.set(parent)
        opener = button
      },
      close() {
        if (data.mid) return data.tabBar.close()
        data.tabBar.leave(() => {
          chosen.set(undefined)
          afterFlush(() => opener?.focus({ preventScroll: true }))
        })
      },
    }
  },
  view: (panel, data) => (
    <div class="threads">
      <Show when={!data.mid}>
        <ThreadList rid={panel.rid} covered={panel.tmid() !== undefined} open={panel.open} />
      </Show>
      <Show when={panel.tmid()} keyed>
        {(tmid) => (
          <Thread rid={panel.rid} tmid={tmid} mainMessage={panel.chosen()} jump={data.jump} close={panel.close} />
        )}
      </Show>
    </div>
  ),
})

declare module '../platform/templates' {
  interface Templates {
    threads: typeof ThreadsPanel
  }
}
