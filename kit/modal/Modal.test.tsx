/*
 * Checks that a dialog stays hidden without `open`, and that the stack keeps its order and shows
 * only its top.
 */
import { Modal } from '@parlonet/quenra'
import { expect, test } from 'vitest'
import { draw } from '../../testing/draw'
import { one, texts } from '../testing/find'
import { useModalStack } from './Stack'

test('a modal shows only when open', () => {
  draw(() => <Modal>Closed</Modal>)
  expect(one('dialog')).not.toBeVisible()
})

test('the stack applies its operations in order and shows the top dialog', async () => {
  let stack!: NonNullable<ReturnType<typeof useModalStack>>
  // Draws nothing: it takes the stack out of the context, which is found only below `Modal.Stack`.
  const Opener = () => void (stack = useModalStack()!)
  draw(() => (
    <Modal.Stack>
      <Opener />
    </Modal.Stack>
  ))
  const dialog = (id: string) => ({ id, content: () => <Modal open>{id}</Modal> })
  const shown = () => expect.poll(() => texts('dialog'))

  stack.push(dialog('old'))
  stack.open(dialog('first'))
  stack.push(dialog('second'))
  // `open` dropped 'old'. An id pushed again keeps its place, so 'second' stays on top.
  stack.push(dialog('first'))
  expect([...stack.stack().keys()]).toEqual(['first', 'second'])
  // Polled, because the fades run on the real clock.
  await shown().toEqual(['second'])
  stack.pop()
  await shown().toEqual(['first'])
  expect(one('.pnx-modal__backdrop')).toBeVisible()
  stack.close()
  stack.pop()
  expect([texts('dialog'), texts('.pnx-modal__backdrop')]).toEqual([[], []])
})
