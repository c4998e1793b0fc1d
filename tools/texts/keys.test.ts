/*
 * Tries `namedTexts` and `translatedKeys` on short pieces of code, with a small table in which
 * each key is its own text.
 */
import { expect, test } from 'vitest'
import { namedTexts, translatedKeys } from './keys.ts'

const keys = 'Save Save_changes reply reply_plural typing typing_female Room_open Room_shut error-late 404'.split(' ')
const all = Object.fromEntries(keys.map((key) => [key, key]))

// `reply` also brings `reply_plural`, whose ending is stripped before the comparison. `404` comes
// first because objects list integer-like keys before others.
test.each([
  ["const button = { label: 'Save' }", ['Save']],
  ['<Button label="Save" />', ['Save']],
  ["t('reply', { count }) + t('typing', { context })", ['reply', 'reply_plural', 'typing', 'typing_female']],
  [`t(\`Room_\${state}\`)`, ['Room_open', 'Room_shut']],
  ['/** @texts error-* 404 */', ['404', 'error-late']],
  ["settings.get('Save'); type Action = 'reply' // 'Save'", []],
])('%s brings %j', (code, named) => {
  expect(Object.keys(namedTexts('module.tsx', code, all))).toEqual(named)
})

test('the check sees every literal that can become the key of t, and no other', () => {
  // `no` is only compared with, `value` is a second argument, and the empty string is dropped as
  // blank.
  const code =
    "t(a === 'no' ? 'One' : (b ?? 'Two'), 'value'); t(c ?? ''); other({ i18nTitle: 'Three', label: 'Four', id: 'Five' })"
  expect(translatedKeys('module.ts', code).map(({ key }) => key)).toEqual(['One', 'Two', 'Three', 'Four'])
})
