/*
 * Checks the state behind the settings editor without a page or server. A plain collection plays
 * the part of the saved settings: writing to it stands for an event from the server, while calls
 * on the state stand for what the administrator does. The tests then read back sections, changes
 * and disabled flags. Two tables at the end cover the wording of labels and choices.
 */
import { createRoot } from 'solid-js'
import { expect, onTestFinished, test, vi } from 'vitest'
import { settings } from '../../foundation/settings'
import { autorun, flush } from '../../platform/reactivity'
import { Collection } from '../../platform/store/collection'
import { toast } from '../../shell/overlays/toasts'
import { labelOf, optionLabel } from './labels'
import type { PrivateSetting } from './records'
import { createSettingsState } from './settingsState'

/**
 * Fills in what a test doesn't care about: the ids s0, s1 and so on by position, the type, and the
 * group G. Fields given by the test win.
 */
const given = (...records: Partial<PrivateSetting>[]) => {
  const saved = new Collection<PrivateSetting>()
  saved.replaceAll(records.map((record, index) => ({ _id: `s${index}`, type: 'string', group: 'G', ...record })))
  // The root owns the reactive parts of the state, and disposing it after each test keeps them
  // from outliving it.
  const state = createRoot((dispose) => {
    onTestFinished(dispose)
    return createSettingsState(saved)
  })
  return { saved, state }
}

test('settings stand in the order of section, sorter and label, also those that come later', () => {
  const { saved, state } = given(
    { _id: 'b2', section: 'B', sorter: 10 },
    { _id: 'b1', section: 'B', sorter: 9 },
    { _id: 'z', sorter: 0, i18nLabel: 'Z' },
    { _id: 'y', section: '', i18nLabel: 'Y' },
    { _id: 'elsewhere', group: 'H' },
  )
  saved.insert({ _id: 'a', type: 'string', group: 'G', section: 'A' })
  // Sorters compare as numbers, so 9 stands before 10. A missing sorter counts as 0, which leaves
  // Y and Z to their labels, and an empty section is the same as none.
  expect(state.sections('G')).toEqual([
    { name: '', settings: ['y', 'z'] },
    { name: 'A', settings: ['a'] },
    { name: 'B', settings: ['b1', 'b2'] },
  ])
})

/**
 * Serves both as a record and as the query that matches it.
 */
const isOn = { _id: 'switch', value: true }

// An empty query restricts nothing, and blocking wins over a query that matches. Of several
// queries each must match, and one that can't be parsed or run disables the setting.
test.each<[Partial<PrivateSetting>, boolean]>([
  [{ enableQuery: '' }, false],
  [{ blocked: true, enableQuery: isOn }, true],
  [{ enableQuery: isOn }, false],
  [{ enableQuery: JSON.stringify([isOn]) }, false],
  [{ enableQuery: [isOn, { _id: 'missing' }] }, true],
  [{ enableQuery: '{broken' }, true],
  [{ enableQuery: { value: { $unknown: 1 } } }, true],
])('%j is disabled: %s', (fields, disabled) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { state } = given(isOn, { _id: 'dependent', ...fields })
  expect(state.isDisabled(state.setting('dependent')!)).toBe(disabled)
})

test('an edit ends when the saved value is typed again, or the server changes or removes the setting', () => {
  const { saved, state } = given({ value: ['a'] }, { value: 'b' }, { value: 'c' }, { value: '#fff', editor: 'color' })
  for (const id of ['s0', 's1', 's2', 's3']) state.update(id, { value: 'edited' })
  // A new array with equal content ends the edit, since values are compared by content and not by
  // identity.
  state.update('s0', { value: ['a'] })
  saved.update('s1', { $set: { value: 'theirs' } })
  saved.remove('s2')
  // Gives only the editor, so the value edited before must survive.
  state.update('s3', { editor: 'expression' })
  expect(state.changes('G')).toMatchObject([{ _id: 's3', value: 'edited', editor: 'expression' }])
  expect(state.setting('s1')?.value).toBe('theirs')
})

const ours = (value: unknown) => ({ $set: { value } })

test.each([
  ['while the answer is awaited', ['save', 'type', 'event', 'answer']],
  ['before the event', ['save', 'answer', 'type', 'event']],
])('what is typed or switched back after saving stays, %s', async (_, steps) => {
  vi.spyOn(toast, 'success').mockReturnValue()
  // Set as soon as the promise below is created, so the step "answer" can settle the save whenever
  // the order under test calls for it.
  let answer!: () => void
  vi.spyOn(settings, 'batchSet').mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const { saved, state } = given({ value: 'a' }, { value: false })
  state.update('s0', { value: 'ab' })
  state.update('s1', { value: true })
  const does = {
    save: () => void state.save('G'),
    answer: () => answer(),
    type() {
      state.update('s0', { value: 'abc' })
      // False is still the saved value at this point, so the switch counts as unchanged. It
      // becomes a change when the event brings true.
      state.update('s1', { value: false })
    },
    event() {
      // Touches no value, so it must neither drop the edit nor use up the record of what was sent.
      saved.update('s0', { $set: { alert: 'New' } })
      saved.update('s0', ours('ab'))
      saved.update('s1', ours(true))
    },
  }
  for (const step of steps) {
    does[step as keyof typeof does]()
    // Lets waiting promise callbacks run before the next step.
    await Promise.resolve()
  }
  expect(state.changes('G').map(({ value }) => value)).toEqual(['abc', false])
  // What was sent has already come back, so this value counts as someone else's and replaces the
  // edit.
  saved.update('s0', ours('theirs'))
  expect(state.setting('s0')).toMatchObject({ value: 'theirs', changed: false })
})

test('resetting a section leaves out only what was disabled before', () => {
  const changed = { value: 'own', packageValue: 'default' }
  const { state } = given(
    { ...isOn, packageValue: false },
    { _id: 'dependent', ...changed, enableQuery: isOn },
    { _id: 'blocked', ...changed, blocked: true },
    { _id: 'elsewhere', ...changed, section: 'Other' },
  )
  state.resetSection('G', '')
  // The switch is reset first and thereby disables the dependent setting, which is reset all the
  // same because it was editable at the start.
  expect(state.changes('G').map(({ _id, value }) => [_id, value])).toEqual([
    ['switch', false],
    ['dependent', 'default'],
  ])
})

test('among 300 settings, an edit wakes only those whose query names it', () => {
  // The queries form a ring: s6 names s7, and s299 names s0.
  const records = Array.from({ length: 300 }, (_, index) => ({
    value: 'on',
    enableQuery: { _id: `s${(index + 1) % 300}`, value: 'on' },
  }))
  const { state } = given(...records)
  const woken: string[] = []
  for (const id of state.sections('G')[0].settings) {
    const watching = autorun(({ firstRun }) => {
      // Read here to prove that an edit doesn't touch the sections. If it did, all 300 would wake.
      state.sections('G')
      state.isDisabled(state.setting(id)!)
      if (!firstRun) woken.push(id)
    })
    onTestFinished(watching.stop)
  }
  state.update('s7', { value: 'off' })
  flush()
  expect(woken.sort()).toEqual(['s6', 's7'])
})

// The prefix goes only where it equals the second argument, so "Message_" is dropped and "Other"
// stays.
test.each([
  ['Message_AllowJuggling', 'Allow juggling'],
  ['Other_URL_ofTheCDN', 'Other URL of the CDN'],
  ['Custom OAuth: GitThing', 'Custom OAuth: GitThing'],
  ['Message_GroupingPeriod', 'Grouping period (seconds)'],
])('the label %s reads "%s"', (key, label) => expect(labelOf(key, 'Message')).toBe(label))

test.each([
  ['-1', '-1'],
  ['UTC-3', 'UTC-3'],
  ['Country_Belgium', 'Belgium'],
  ['Save', 'Save'],
  [undefined, '10'],
])('the choice %s reads "%s"', (i18nLabel, label) => expect(optionLabel({ key: 10, i18nLabel })).toBe(label))
