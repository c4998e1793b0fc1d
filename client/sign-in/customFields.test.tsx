/*
 * Draws the custom fields form from a definition in the settings and reads back the names, values
 * and labels that reach the page. Each test stores the definition first, then draws the form and
 * keeps the returned function in `erase`, so that the form is gone before the next test queries
 * the whole document.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { settings } from '../foundation/settings'
import { flush } from '../platform/reactivity'
import { drawAtEnd } from '../platform/templates'
import './customFields'

/**
 * A string is stored untouched, which lets a test supply broken or blank JSON. Anything else is
 * serialised first.
 */
const define = (definitions: unknown) => {
  settings.dict.set(
    'Accounts_CustomFields',
    typeof definitions === 'string' ? definitions : JSON.stringify(definitions),
  )
  // Applies pending reactive updates, so that a form already on the page has changed before the
  // next expectation.
  flush()
}

/**
 * Starts as a function that does nothing, so that the clean-up also works if the first test fails
 * before drawing.
 */
let erase = () => {}
afterEach(() => erase())

const shown = () =>
  [...document.querySelectorAll<HTMLInputElement>('[data-customfield="true"]')].map(({ name, value }) => [name, value])

/**
 * The default is the second option on purpose: a form that ignored it would start with "red" and
 * fail.
 */
const team = { type: 'select', options: ['red', 'green'], defaultValue: 'green' }

test.each([
  [
    'a new person',
    {},
    [
      ['team', 'green'],
      ['city', ''],
      ['badge', ''],
    ],
  ],
  [
    'a form for some of the fields',
    { hideFromForm: true },
    [
      ['team', 'green'],
      ['city', ''],
    ],
  ],
  [
    'what was stored',
    { formData: { team: 'red', city: 'Graz' } },
    [
      ['team', 'red'],
      ['city', 'Graz'],
      ['badge', ''],
    ],
  ],
])('fields of %s', (_case, data, fields) => {
  // `level` is missing from each expected list, because only text and select fields get a value.
  // `badge` drops out only where the form asks to omit hidden fields.
  define({ team, city: { type: 'text' }, badge: { type: 'text', hideFromForm: true }, level: { type: 'number' } })
  erase = drawAtEnd('customFieldsForm', data)
  expect(shown()).toEqual(fields)
})

test('names and options stay as the administrator has written them', () => {
  define({ cost_centre: { type: 'select', options: ['north_west'] }, badge_no: { type: 'text' } })
  erase = drawAtEnd('customFieldsForm')
  const words = [...document.querySelectorAll('.custom-fields :is(label, option)')].map((part) => part.textContent)
  expect(words).toEqual(['cost_centre', 'north_west', 'badge_no'])
})

test('in a new form, a select without a default starts empty', () => {
  // JSON.stringify leaves out undefined properties, so the definition arrives without a default.
  // Without `new`, the field would start with the first option, "red".
  define({ team: { ...team, defaultValue: undefined } })
  erase = drawAtEnd('customFieldsForm', { new: true })
  expect(shown()).toEqual([['team', '']])
})

test('a broken setting leaves the fields as they were, an empty one removes them', () => {
  define({ team })
  erase = drawAtEnd('customFieldsForm')
  const complaint = vi.spyOn(console, 'error').mockImplementation(() => {})
  // Cut off in the middle, so parsing throws and the last valid definition, with its one field,
  // stays in use.
  define('{"team": ')
  expect(shown()).toHaveLength(1)
  expect(complaint).toHaveBeenCalledWith('Invalid JSON for Accounts_CustomFields', expect.anything())
  // Blank text is not parsed at all. It counts as no fields, so the surrounding element goes too.
  define(' ')
  expect(document.querySelector('.custom-fields')).toBeNull()
})
