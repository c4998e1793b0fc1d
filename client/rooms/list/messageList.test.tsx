/*
 * Checks the scroll offsets of a message list in a real layout, where 40 rows make 4000 px and the
 * end lies at 3700. The tests change row heights or the offset directly, then call `settle` or
 * dispatch a scroll event themselves instead of waiting for the browser to report it. The order
 * matters: it decides whether the list sees a scroll, a change of height, or both at once.
 */
import { For } from 'solid-js'
import { expect, test, vi } from 'vitest'
import { draw } from '../../../testing/draw'
import type { MessageRecord } from '../../foundation/data/records'
import { flush, ReactiveVar } from '../../platform/reactivity'
import { createMessageList } from './messageList'

const messages = Array.from({ length: 40 }, (_, n) => ({ _id: `m${n}`, ts: new Date(n) }) as MessageRecord)

/** Rows of 100 px, half of them text, in a view of 300 px. */
const drawList = async (source: Parameters<typeof createMessageList>[0], player?: () => Element) => {
  let list!: ReturnType<typeof createMessageList>
  draw(() => {
    list = createMessageList(source)
    // Without `overflow-anchor: none` the browser could move the view as well, and the offsets
    // would not show what the list does.
    return (
      <div ref={list.attach} style="position: relative; overflow: auto; overflow-anchor: none; height: 300px">
        <ul style="margin: 0">
          <For each={list.drawn()}>
            {({ _id }) => (
              <li class="message" data-id={_id} style="height: 100px">
                <div class="body" style="height: 50px" />
                {player?.()}
              </li>
            )}
          </For>
        </ul>
      </div>
    )
  })
  const view = list.element()!
  // Only after the first settling does the list know its offset and what is in sight.
  await vi.waitUntil(() => list.top()?._id === (source.startsAtTop ? 'm0' : 'm37'))
  const row = (id: string) => view.querySelector<HTMLElement>(`[data-id="${id}"]`)!
  /** Takes rows away, or brings them back. */
  const display = (first: number, last: number, value: 'none' | '') => {
    for (let n = first; n <= last; n++) row(`m${n}`).style.display = value
    list.settle()
  }
  return { list, view, row, display }
}

/** The same, scrolled to the row "m20". */
const scrolledUp = async () => {
  const drawn = await drawList({ messages: () => messages })
  drawn.view.scrollTop = 2000
  await vi.waitUntil(() => drawn.list.top()?._id === 'm20')
  return drawn
}

test('a change between a scroll and its event does not undo the scroll', async () => {
  const { list, view, row } = await scrolledUp()
  view.scrollTop -= 200
  row('m0').style.height = '150px'
  list.settle()
  // The anchor moved down by 50 px and the reader went up by 200: 2000 + 50 - 200.
  expect(view.scrollTop).toBe(1850)
})

test('whoever has just left the end is not taken back by a change, but by what he sends', async () => {
  const { list, view } = await drawList({ messages: () => messages })
  view.scrollTop = 2000
  list.settle()
  expect(view.scrollTop).toBe(2000)
  view.scrollTop = 1000
  // Sending overrides the scroll from 2000 to 1000, which has not been reported yet and would
  // otherwise end the following.
  list.sendToBottom()
  flush()
  expect(view.scrollTop).toBe(3700)
})

test('what grows above the reader between two steps of a scroll does not push the text away', async () => {
  const { view, row } = await scrolledUp()
  row('m0').style.height = '150px'
  view.scrollTop -= 200
  view.dispatchEvent(new Event('scroll'))
  expect(view.scrollTop).toBe(1850)
})

test('the browser pulling a shrunken list back is not taken for a scroll', async () => {
  const { view, display } = await scrolledUp()
  display(0, 18, 'none')
  // 21 rows are left, so the browser lowers the offset to 1800. Ending up exactly at the end, this
  // counts as no scroll, and "m20" now begins at 100.
  expect(view.scrollTop).toBe(100)
})

test('when the first messages in sight go with many above them, the others stay in place', async () => {
  const { view, display } = await scrolledUp()
  display(10, 21, 'none')
  // "m20" and "m21" are gone, so "m22" is the anchor. Its text ended 250 px down the view and now
  // ends at 1050.
  expect(view.scrollTop).toBe(800)
})

test('a list that has become too short for its place follows its end, and can be scrolled up at once', async () => {
  const { view, display } = await scrolledUp()
  display(21, 39, 'none')
  // The place at 2000 is out of reach with 2100 px of rows, so the list stops at 1800 and follows
  // from there.
  expect(view.scrollTop).toBe(1800)
  display(21, 30, '')
  expect(view.scrollTop).toBe(2800)

  view.scrollTop = 2000
  view.dispatchEvent(new Event('scroll'))
  display(21, 39, 'none')
  view.scrollTop -= 50
  view.dispatchEvent(new Event('scroll'))
  // 50 px from the end still counts as following, but a scroll event alone must not take the
  // reader back.
  expect(view.scrollTop).toBe(1750)
})

test('a tap finds the list as it is, and what has come under the finger shows behind its click', async () => {
  const { list, view, row } = await drawList({ messages: () => messages })
  const touch = (type: string) => row('m39').firstElementChild!.dispatchEvent(new Event(type, { bubbles: true }))
  // Within 100 px of the end the list is still followed, so any settling without a finger on it
  // would go to 3700.
  view.scrollTop = 3640
  view.dispatchEvent(new Event('scroll'))
  touch('touchstart')
  touch('touchend')
  await new Promise((done) => setTimeout(done, 400))
  // Nothing has changed since the scroll, so the release does not settle the list.
  expect(view.scrollTop).toBe(3640)

  const text = row('m39').firstElementChild!
  touch('touchstart')
  row('m39').style.height = '200px'
  list.settle()
  // What is redrawn under a finger is told of its end all the same.
  text.remove()
  // The removed text no longer bubbles to the list, so this only arrives because the listener is
  // on the touched element itself.
  text.dispatchEvent(new Event('touchend', { bubbles: true }))
  list.settle()
  await new Promise((done) => setTimeout(done, 100))
  // The second tap of a double one.
  for (const type of ['touchstart', 'touchend']) view.dispatchEvent(new Event(type))
  expect(view.scrollTop).toBe(3640)
  await vi.waitUntil(() => view.scrollTop === 3800)
})

test('what grows below during a small scroll does not end the following', async () => {
  const { list, view, row } = await scrolledUp()
  list.sendToBottom()
  await vi.waitUntil(() => view.scrollTop === 3700)
  row('m39').style.height = '500px'
  view.scrollTop -= 5
  view.dispatchEvent(new Event('scroll'))
  list.settle()
  // The end is now 405 px away, but it was 5 px by the height last seen, and the smaller distance
  // decides.
  expect(view.scrollTop).toBe(4100)
})

test('who reaches the end just as it comes nearer follows new messages', async () => {
  const { view, row, display } = await scrolledUp()
  view.scrollTop = 3300
  view.dispatchEvent(new Event('scroll'))
  // This brings the end from 3700 to 3500. By the old height the reader would still be 200 px
  // short of it.
  for (const id of ['m38', 'm39']) row(id).style.display = 'none'
  view.scrollTop = 3500
  view.dispatchEvent(new Event('scroll'))
  display(38, 39, '')
  expect(view.scrollTop).toBe(3700)
})

test('a row that has itself laid out before the next ones are there does not end the following', async () => {
  customElements.define(
    'hasty-player',
    class extends HTMLElement {
      connectedCallback() {
        this.getBoundingClientRect()
      }
    },
  )
  const shown = new ReactiveVar(messages.slice(10))
  const { view } = await drawList({ messages: () => shown.get() }, () => document.createElement('hasty-player'))
  // Ten rows go and ten come, so the height is the same before and after. The offset is noted
  // before the rows change, as a layout in between may lower it.
  shown.set([...messages.slice(0, 10), ...messages.slice(20)])
  flush()
  expect(view.scrollTop).toBe(view.scrollHeight - 300)
})

test('a list that is laid out between shrinking and growing again goes on following its end', async () => {
  const { list, view, row } = await drawList({ messages: () => messages })
  for (let n = 30; n < 38; n++) row(`m${n}`).style.display = 'none'
  // Reading the offset forces the layout that pulls the list back from 3700.
  expect(view.scrollTop).toBe(2900)
  row('m39').style.height = '150px'
  // The end is 50 px away again, so the drop of 800 px does look like a scroll, but one that stays
  // near enough to the end to go on following.
  list.settle()
  expect(view.scrollTop).toBe(2950)
})

test('a thread stays at its top when its first text grows, also while it is short', async () => {
  const shown = new ReactiveVar(messages.slice(0, 2))
  const { list, view, row } = await drawList({ messages: () => shown.get(), startsAtTop: true })
  const grow = (height: string) => {
    // The text has to grow too, since its lower edge is the anchor. Held in place, that edge would
    // push the top out of sight.
    row('m0').style.height = (row('m0').firstElementChild as HTMLElement).style.height = height
    list.settle()
  }
  grow('400px')
  shown.set(messages)
  flush()
  grow('500px')
  expect(view.scrollTop).toBe(0)
})

test('what grows below the first text in sight leaves a fling alone', async () => {
  const { list, view, row } = await scrolledUp()
  const written = vi.spyOn(view, 'scrollTop', 'set')
  // Only the rows grow, not their texts, so the anchor in "m20" stays where it is.
  for (const id of ['m20', 'm30']) row(id).style.height = '150px'
  list.settle()
  expect(written).not.toHaveBeenCalled()
  row('m0').style.height = '150px'
  list.settle()
  expect(written).toHaveBeenCalledExactlyOnceWith(2050)
})
