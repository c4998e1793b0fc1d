/*
 * Drives the selects in a browser page by keys and clicks, and checks what is drawn, what reaches
 * `onChange` and where the focus ends up. Each test draws its own component, and the helpers read
 * the page through class names. Closing is awaited with `closed`, whereas the cursor is read
 * straight after a key.
 */
import {
  AutoComplete,
  MultiSelect,
  MultiSelectFiltered,
  type OptionEntry,
  Select,
  SelectFiltered,
} from '@parlonet/quenra'
import { createSignal } from 'solid-js'
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { draw } from '../../testing/draw'
import { all, one, texts } from '../testing/find'

/**
 * Gives a new array on each call, so a test can replace the list by an equal one. The capitals of
 * `ANT` exercise the matching that ignores case.
 */
const fruit = (): OptionEntry<number>[] => [
  [1, 'Banana'],
  [2, 'Cherry'],
  [3, 'ANT'],
]
const rows = () => texts('.pnx-option')
const cursor = () => one('.pnx-option--focus')?.textContent
const closed = () => expect.poll(rows).toEqual([])

test('a select works by keyboard alone, and an open list keeps Enter and Escape to itself', async () => {
  const [onChange, onSubmit] = [vi.fn(), vi.fn((event: Event) => event.preventDefault())]
  const heard: string[] = []
  draw(() => (
    <form onSubmit={onSubmit} onKeyDown={({ key }) => /Enter|Escape/.test(key) && heard.push(key)}>
      <input />
      <Select options={fruit()} placeholder="Fruit" onChange={onChange} />
      <button type="submit">Send</button>
    </form>
  ))
  one('input').focus()
  await userEvent.tab()
  // Tab has already opened the list, with the cursor on Banana. Up from the first row wraps to
  // ANT, and Down from the last wraps to Banana. `c` jumps to Cherry; `x` starts no label, so the
  // cursor stays.
  for (const [keys, expected] of [
    ['{ArrowUp}', 'ANT'],
    ['{ArrowDown}', 'Banana'],
    ['{End}', 'ANT'],
    ['{Home}', 'Banana'],
    ['cx', 'Cherry'],
  ]) {
    await userEvent.keyboard(keys)
    expect(cursor()).toBe(expected)
  }
  expect(document.getElementById(document.activeElement!.getAttribute('aria-activedescendant')!)).toHaveTextContent(
    'Cherry',
  )

  await userEvent.keyboard('{Enter}')
  await closed()
  expect(onChange).toHaveBeenCalledExactlyOnceWith(2)
  expect(one('.pnx-select')).toHaveTextContent('Cherry')

  // The arrow reopens the list, so this Escape belongs to it. The next one finds the list closed
  // and reaches the form.
  await userEvent.keyboard('{ArrowDown}{Escape}')
  await closed()
  expect(heard).toEqual([])
  await userEvent.keyboard('{Escape}')
  expect(heard).toEqual(['Escape'])
  expect(onSubmit).not.toHaveBeenCalled()
})

test('a select shows the value it is given, whatever is chosen', async () => {
  const onChange = vi.fn()
  // `null` counts as a given value, so choosing ANT reports 3 while the placeholder stays.
  draw(() => <Select options={fruit()} value={null} placeholder="Fruit" onChange={onChange} />)
  await userEvent.click(one('.pnx-select'))
  await page.getByRole('option', { name: 'ANT' }).click()
  await closed()
  expect(onChange).toHaveBeenCalledExactlyOnceWith(3)
  expect(one('.pnx-select')).toHaveTextContent('Fruit')
  expect(one('.pnx-select__focus')).toHaveFocus()
})

test('a select closes on a choice that the caller had taken back', async () => {
  const [value, setValue] = createSignal(1)
  draw(() => <Select options={fruit()} value={value()} onChange={setValue} />)
  // In the second round the select has kept 3 while the caller gives 1 again. A comparison with
  // the kept value alone would see no change and leave the list open.
  for (const _ of ['first', 'again']) {
    await userEvent.click(one('.pnx-select'))
    await page.getByRole('option', { name: 'ANT' }).click()
    await closed()
    expect(value()).toBe(3)
    setValue(1)
  }
})

test('a filtered select chooses among the rows shown, which outlast a replaced list', async () => {
  const [options, setOptions] = createSignal(fruit())
  const onChange = vi.fn()
  draw(() => <SelectFiltered options={options()} value={2} onChange={onChange} />)
  await userEvent.click(one('.pnx-select'))
  await userEvent.keyboard('an')
  // The element itself is compared later: equal entries in a new array must not redraw the row.
  const row = one('.pnx-option')
  setOptions(fruit())
  expect(one('.pnx-option')).toBe(row)
  expect([rows(), cursor()]).toEqual([['Banana', 'ANT'], 'Banana'])
  // Down moves to index 1 of the two rows shown, which is ANT with the value 3; in the full list
  // that index is Cherry.
  await userEvent.keyboard('{ArrowDown}{Enter}')
  expect(onChange).toHaveBeenCalledExactlyOnceWith(3)
})

test('what is chosen in a filtered multi-select becomes a chip, which a click removes', async () => {
  const [values, setValues] = createSignal<number[]>([])
  draw(() => <MultiSelectFiltered options={fruit()} value={values()} onChange={setValues} />)
  await userEvent.type(one('input'), 'an')
  expect(rows()).toEqual(['Banana', 'ANT'])
  await page.getByRole('option', { name: 'ANT' }).click({ position: { x: 20, y: 14 } })
  // The cursor is still on Banana, so Enter adds it after ANT: chips follow the order of choice,
  // not that of the list.
  await userEvent.keyboard('{Enter}')
  expect(texts('.pnx-chip')).toEqual(['ANT', 'Banana'])
  expect(all('.pnx-option :checked')).toHaveLength(2)
  await userEvent.click(one('.pnx-chip'))
  expect([values(), texts('.pnx-option[aria-selected="true"]')]).toEqual([[1], ['Banana']])
  // No label contains an `x`, so the list has no rows left to show.
  await userEvent.keyboard('x')
  expect(one('.pnx-options')).toHaveTextContent('Empty')
})

test('a disabled multi-select neither opens nor gives up a chip', () => {
  const onChange = vi.fn()
  draw(() => <MultiSelect options={fruit()} value={[1]} onChange={onChange} disabled />)
  one('.pnx-chip').click()
  one('.pnx-select').click()
  expect([rows(), onChange.mock.calls]).toEqual([[], []])
})

test('a long list is named by its field, and scrolls to its cursor', async () => {
  draw(() => <Select options={Array.from({ length: 40 }, (_, index) => [index, `Row ${index}`] as const)} />)
  await userEvent.click(one('.pnx-select'))
  await userEvent.keyboard('{End}')
  const [list, row] = [one('ol'), one('.pnx-option--focus')]
  expect(one('[role=combobox]')).toHaveAttribute('aria-controls', list.id)
  // The last row lies below the visible part until the list scrolls; an overhang of less than one
  // pixel passes.
  await expect.poll(() => row.getBoundingClientRect().bottom - list.getBoundingClientRect().bottom).toBeLessThan(1)
})

test('an auto-complete keeps the text of a chip when the suggestions change', async () => {
  const people = ['Ann', 'Bob'].map((label) => ({ value: `data:,${label}`, label }))
  const [filter, setFilter] = createSignal('')
  const onChange = vi.fn()
  const suggested = () => people.filter(({ label }) => label.includes(filter()))
  draw(() => <AutoComplete options={suggested()} filter={filter()} setFilter={setFilter} onChange={onChange} />)
  await userEvent.type(one('input'), '{Enter}B')
  expect([texts('.pnx-chip'), rows()]).toEqual([['Ann'], ['Bob']])
  await userEvent.click(one('.pnx-chip'))
  // Each entry holds the arguments of one call: an empty selection before the choice, Ann after
  // Enter, and an empty one after the click on the chip.
  expect(onChange.mock.calls).toEqual([[[]], [['data:,Ann']], [[]]])
})
