import { For } from 'solid-js'
import { expect, test, vi } from 'vitest'
import { draw } from '../../../testing/draw'
import type { MessageRecord } from '../../foundation/data/records'
import { createMessageList } from './messageList'

const messages = Array.from({ length: 40 }, (_, n) => ({ _id: `m${n}`, ts: new Date(n) }) as MessageRecord)

/** Rows of 100 px in a view of 300 px, scrolled to the row "m20". */
const scrolledUp = async () => {
  let list!: ReturnType<typeof createMessageList>
  draw(() => {
    list = createMessageList({ messages: () => messages })
    return (
      <div ref={list.attach} style="position: relative; overflow: auto; overflow-anchor: none; height: 300px">
        <ul style="margin: 0">
          <For each={list.drawn()}>{({ _id }) => <li class="message" data-id={_id} style="height: 100px" />}</For>
        </ul>
      </div>
    )
  })
  const view = list.element()!
  await vi.waitUntil(() => list.top()?._id === 'm37')
  view.scrollTop = 2000
  await vi.waitUntil(() => list.top()?._id === 'm20')
  return { list, view, row: (id: string) => view.querySelector<HTMLElement>(`[data-id="${id}"]`)! }
}

test('a change between a scroll and its event does not undo the scroll', async () => {
  const { list, view, row } = await scrolledUp()
  view.scrollTop -= 200
  row('m0').style.height = '150px'
  list.settle()
  expect(view.scrollTop).toBe(1850)
})

test('what grows above the reader between two steps of a scroll does not push the text away', async () => {
  const { view, row } = await scrolledUp()
  row('m0').style.height = '150px'
  view.scrollTop -= 200
  view.dispatchEvent(new Event('scroll'))
  expect(view.scrollTop).toBe(1850)
})

test('the browser pulling a shrunken list back is not taken for a scroll', async () => {
  const { list, view, row } = await scrolledUp()
  for (let n = 0; n < 19; n++) row(`m${n}`).style.display = 'none'
  list.settle()
  expect(view.scrollTop).toBe(100)
})

test('what changes nothing above the reader leaves a fling alone', async () => {
  const { list, view, row } = await scrolledUp()
  const written = vi.spyOn(view, 'scrollTop', 'set')
  row('m30').style.height = '150px'
  list.settle()
  expect(written).not.toHaveBeenCalled()
  row('m0').style.height = '150px'
  list.settle()
  expect(written).toHaveBeenCalledExactlyOnceWith(2050)
})
