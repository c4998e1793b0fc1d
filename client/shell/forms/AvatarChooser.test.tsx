/*
 * Drops real `File` objects on the avatar chooser and checks which one is handed on.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { draw } from '../../../testing/draw'
import { AvatarChooser } from './AvatarChooser'

test('of several dropped files, the picture is taken', async () => {
  const onChange = vi.fn()
  draw(() => <AvatarChooser username="ann" onChange={onChange} />)
  const dataTransfer = new DataTransfer()
  // The text file comes first, so simply taking the first file would fail. The wait below is
  // needed because the picture is read before `onChange` is called.
  dataTransfer.items.add(new File(['notes'], 'notes.txt', { type: 'text/plain' }))
  dataTransfer.items.add(new File(['pixels'], 'face.png', { type: 'image/png' }))
  page
    .getByRole('group')
    .element()
    .dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true }))
  await vi.waitFor(() => expect(onChange).toHaveBeenCalledOnce())
  expect(onChange.mock.lastCall).toMatchObject([{ service: 'upload', contentType: 'image/png' }])
})
