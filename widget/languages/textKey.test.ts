/*
 * Pins the keys of sample texts, since the tables are looked up by them and a changed key would
 * lose its translation.
 */
import { expect, test } from 'vitest'
import { textKey } from './textKey.ts'

test.each([
  ['Need help?', 'need_help_803a61'],
  ['Choose a department', 'choose_a_department_fe9755fd'],
  ['Choose a department...', 'choose_a_department_b106da55'],
  ['FileUpload Error', 'fileupload_error_9eedee68'],
  ['Powered by Parlonet', 'powered_by_parlonet_e169f935'],
  ['%{count} new messages since %{since}', 'count_new_messages_since_since_47c9d2a0'],
  [
    'Go to **menu options → Forget/Remove my personal data** to request the immediate removal of your data.',
    'go_to_menu_options_forget_remove_my_personal_data__99c40934',
  ],
])('the key of "%s"', (english, key) => {
  expect(textKey(english)).toBe(key)
})

test('a hyphen separates words, and leaves its mark at either end', () => {
  // Only underscores are trimmed at the ends, so the outer hyphens survive and then become
  // underscores; the one before the checksum makes two.
  expect(textKey('-Sign-in - now-')).toMatch(/^_sign_in_now__[0-9a-f]+$/)
})
