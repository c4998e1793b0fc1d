/*
 * Checks the form controls in a browser, mostly for who has the last word: the caller's state or
 * what the user enters. The tests type, click and choose as a user does, then compare the elements
 * with what the caller keeps.
 */
import { CheckBox, Field, FieldGroup, Icon, InputBox, RadioButton, SelectInput, TextInput } from '@parlonet/quenra'
import { createSignal, For, Show } from 'solid-js'
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { draw } from '../../testing/draw'
import { all, one } from '../testing/find'

const input = () => one<HTMLInputElement>('input')

test('a text field reports every key and shows only what the caller keeps', async () => {
  const [text, setText] = createSignal('')
  // Typing 1 after "a" sets the signal to "a" again, which notifies nobody, so the control has to
  // take the digit out by itself.
  draw(() => <TextInput value={text()} onChange={(event) => setText(event.currentTarget.value.replace(/\d/g, ''))} />)
  await userEvent.type(input(), 'a1b2')
  expect([text(), input().value]).toEqual(['ab', 'ab'])
})

test('the caret stays where it is when the store passes a change on a moment later', async () => {
  const [text, setText] = createSignal('ad')
  // Queued from within the handler, so it runs before the control's own microtask, which then
  // finds the new text already stored. If the old text were written back first, the caret would
  // jump to the end and the result would be "abdc".
  const keepLater = (value: string) => queueMicrotask(() => setText(value))
  draw(() => <TextInput value={text()} onChange={(event) => keepLater(event.currentTarget.value)} />)
  await userEvent.type(input(), '{End}{ArrowLeft}bc')
  expect(input().value).toBe('abcd')
})

test('a number field keeps what is being typed until it is left', async () => {
  const [count, setCount] = createSignal(5)
  const keep = (text: string) => setCount(Number.parseInt(text, 10))
  draw(() => <InputBox type="number" value={count()} onChange={(event) => keep(event.currentTarget.value)} />)
  // `parseInt` makes -1 of "-1.5", yet the field keeps the longer text during typing; leaving it
  // brings the stored number.
  await userEvent.type(input(), '{End}{Backspace}-1.5')
  expect([count(), input().value]).toEqual([-1, '-1.5'])
  input().blur()
  expect(input().value).toBe('-1')
})

test('a refused click leaves check boxes and radio buttons as they were', async () => {
  const onChange = vi.fn()
  draw(() => (
    <>
      <CheckBox checked={false} indeterminate onChange={onChange} />
      <RadioButton name="size" checked />
      <RadioButton name="size" checked={false} />
    </>
  ))
  await userEvent.click(all('label')[0])
  // The second radio button takes the mark from the first, so both must be put back, not just the
  // one clicked.
  await userEvent.click(all('label')[2])
  expect(all<HTMLInputElement>('input').map(({ checked }) => checked)).toEqual([false, true, false])
  // The browser clears this mark on a click, so the check box has to set it again.
  expect(input().indeterminate).toBe(true)
  expect(onChange).toHaveBeenCalledOnce()
})

test('the frame around an addon follows the error and the typed text at once', async () => {
  const [error, setError] = createSignal('')
  draw(() => <InputBox type="email" addon={<Icon name="mail" />} error={error()} />)
  const frame = one('.pnx-input-box__wrapper')
  expect(frame).not.toHaveClass('invalid')
  setError('Taken')
  expect(frame).toHaveClass('invalid')
  expect(input().validationMessage).toBe('Taken')
  setError('')
  expect(frame).not.toHaveClass('invalid')
  // "ann" is no e-mail address, so now the browser's own check makes the field invalid.
  await userEvent.type(input(), 'ann')
  expect(frame).toHaveClass('invalid')
})

test('a native select shows its placeholder, and its value once the options have come', async () => {
  const [languages, setLanguages] = createSignal<string[]>([])
  const [language, setLanguage] = createSignal('fr')
  draw(() => (
    <SelectInput placeholder="Language" value={language()} onChange={(event) => setLanguage(event.currentTarget.value)}>
      <For each={languages()}>{(key) => <SelectInput.Option value={key}>{key}</SelectInput.Option>}</For>
    </SelectInput>
  ))
  const select = one<HTMLSelectElement>('select')
  // "fr" could not be chosen before its option existed, so the control has to apply the value
  // again.
  setLanguages(['de', 'fr'])
  expect(select.value).toBe('fr')
  expect(select).not.toHaveClass('pnx-input-box--placeholder-visible')
  await userEvent.selectOptions(select, 'Language')
  expect(language()).toBe('')
  expect(select).toHaveClass('pnx-input-box--placeholder-visible')
})

test('a field that appears in a group leaves the focus in the others, and labels never nest', () => {
  const [more, setMore] = createSignal(false)
  draw(() => (
    <FieldGroup>
      <Show when={more()}>
        <Field />
      </Show>
      <Field.Label>
        <CheckBox defaultChecked />
      </Field.Label>
    </FieldGroup>
  ))
  input().focus()
  // The new field comes before the check box, which must not be created again or moved to a new
  // item, or it would lose the focus.
  setMore(true)
  expect(input()).toHaveFocus()
  expect(input()).toBeChecked()
  // The check box draws a label too, but inside `Field.Label` it becomes a `span`, which leaves
  // one.
  expect([all('.pnx-field-group__item').length, all('label').length]).toEqual([2, 1])
})
