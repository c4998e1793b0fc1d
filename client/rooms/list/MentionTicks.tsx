import { Index } from 'solid-js'
import { afterFlush, autorun, ReactiveVar } from '../../platform/reactivity'

interface Tick {
  position: number
  isOwn: boolean
  isGroup: boolean
}

const find = (list: HTMLElement): Tick[] => {
  const height = list.scrollHeight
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
export const MentionTicks = (props: { list: () => HTMLElement | undefined; changes: () => unknown }) => {
  const ticks = new ReactiveVar<Tick[]>([])
  autorun(() => {
    props.changes()
    afterFlush(() => {
      const list = props.list()
      if (list?.clientHeight) ticks.set(find(list))
    })
  })
  return (
    <div class="ticks-bar" aria-hidden="true">
      <Index each={ticks.get()}>
        {(tick) => (
          <div
            class="tick"
            classList={{ 'tick--me': tick().isOwn, 'tick--group': tick().isGroup }}
            style={{ 'inset-block-start': `${tick().position}%` }}
          />
        )}
      </Index>
    </div>
  )
}
