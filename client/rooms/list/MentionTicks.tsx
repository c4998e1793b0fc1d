/*
 * Measures where mentions stand in the rendered list and draws a tick for each at the same
 * relative height of a bar.
 */
import { Index } from 'solid-js'
import { afterFlush, autorun, ReactiveVar } from '../../platform/reactivity'
import { fillSlot } from '../../platform/templates'

interface Tick {
  position: number
  isOwn: boolean
  isGroup: boolean
}

const find = (list: HTMLElement): Tick[] => {
  const height = list.scrollHeight
  // Where the top of the content would be on screen, which makes positions independent of
  // scrolling. With the list at 100, scrolled by 400, this is -300; a mention seen at 200 is then
  // 500 into the content, or 25% of a height of 2000.
  const start = list.getBoundingClientRect().top - list.scrollTop
  return Array.from(
    list.querySelectorAll('.message .body :is(.mention-link--me, .mention-link--group)'),
    (mention) => ({
      position: (100 * (mention.getBoundingClientRect().top - start)) / height,
      isOwn: mention.classList.contains('mention-link--me'),
      isGroup: mention.classList.contains('mention-link--group'),
    }),
  )
}

/** Marks beside the list at each mention. They are repositioned when a dependency of `changes` changes. */
fillSlot('mentionTicks', {
  setup({ list, changes }) {
    const ticks = new ReactiveVar<Tick[]>([])
    autorun(() => {
      changes()
      afterFlush(() => {
        // A list that is missing or has no height cannot be measured, so the earlier ticks stay.
        const element = list()
        if (element?.clientHeight) ticks.set(find(element))
      })
    })
    return { ticks: () => ticks.get() }
  },
  view: ({ ticks }) => (
    <div class="ticks-bar" aria-hidden="true">
      <Index each={ticks()}>
        {(tick) => (
          <div
            class="tick"
            classList={{ 'tick--me': tick().isOwn, 'tick--group': tick().isGroup }}
            style={{ 'inset-block-start': `${tick().position}%` }}
          />
        )}
      </Index>
    </div>
  ),
})
