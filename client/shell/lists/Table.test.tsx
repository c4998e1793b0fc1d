/*
 * Checks in a browser how `Table` handles choosing, focus and emptiness. The rows come from a
 * reactive variable, so a test can replace them while the table stays drawn, and two mocks record
 * which rows were chosen or removed.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { draw } from '../../../testing/draw'
import { ReactiveVar } from '../../platform/reactivity'
import '../look/look.css'
import { removeColumn } from './RemoveButton'
import { Table } from './Table'

const general = { name: 'general', users: 1 }

const drawRooms = () => {
  const rooms = new ReactiveVar([general])
  const [chosen, removed] = [vi.fn(), vi.fn()]
  draw(() => (
    <Table
      label="Rooms"
      rows={rooms.get()}
      by="name"
      onChoose={chosen}
      empty="No rooms"
      columns={[
        { label: 'Name', cell: ({ name, users }) => `${name} (${users})` },
        removeColumn(({ name }) => name, removed),
      ]}
    />
  ))
  return { rooms, chosen, removed }
}

test('a row is chosen by pointer or keyboard, but not by a control in it', async () => {
  const { chosen, removed } = drawRooms()
  await page.getByText('general').click()
  // After the click, Tab leads to the row's remove button. Shift and Tab then lead back to the row
  // itself, where Enter chooses it.
  await userEvent.keyboard('{Tab}{Enter}')
  expect(removed).toHaveBeenCalled()
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Enter}')
  expect(chosen.mock.calls).toEqual([[general], [general]])
})

test('a control keeps the focus while its row changes, and an empty table says so', async () => {
  const { rooms } = drawRooms()
  await page.getByRole('button').click()
  // A new object with the same name counts as the same row, so its elements and the focus stay.
  rooms.set([{ ...general, users: 2 }])
  await expect.element(page.getByText('general (2)')).toBeVisible()
  expect(document.activeElement).toBe(page.getByRole('button').element())
  rooms.set([])
  await expect.element(page.getByRole('status')).toHaveTextContent('No rooms')
})
