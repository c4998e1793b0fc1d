/*
 * Declares the public settings for the look and the texts of the client, grouped by section. Plain
 * values stand for themselves, while colours and code go through two helpers that add how the
 * value is to be edited.
 */
import { publicSettings } from '../core/settings'

/**
 * The literal type has to be kept with `as const`, as TypeScript would otherwise widen it to
 * string. The value may be switched between a colour and an expression.
 */
const color = (value: string) => ({ value, type: 'color' as const, allowedTypes: ['color', 'expression'] })
/**
 * Without a value the setting starts out empty, as the custom scripts and the login terms do.
 */
const code = (language: string, value = '') => ({ value, type: 'code' as const, code: language, multiline: true })

/**
 * The part of a section name after ">" is the group within Layout. The links in the home text are
 * relative.
 */
export const settings = [
  publicSettings('Layout > Content', {
    Layout_Home_Body: code(
      'text/html',
      `<h2>Welcome to Parlonet</h2>
<p>Here a team talks. Three things to try first:</p>
<ul>
  <li>Read along in <a href="channel/general">general</a>, and answer a message in a thread of its own.</li>
  <li>Find people and channels in the <a href="directory">directory</a>, or with the search above your rooms.</li>
  <li>Start a room with the pencil beside that search.</li>
</ul>`,
    ),
    Layout_Home_Title: 'Home',
    Layout_Legal_Notice: code('text/html', 'This is a sample of a legal notice.'),
    Layout_Login_Terms: code('text/html'),
    Layout_Privacy_Policy: code('text/html', 'This is a sample of a privacy policy.'),
    Layout_Terms_of_Service: code('text/html', 'These are sample terms of service.'),
  }),
  publicSettings('Layout > Custom_Scripts', {
    Custom_Script_Logged_In: code('javascript'),
    Custom_Script_Logged_Out: code('javascript'),
    Custom_Script_On_Logout: code('javascript'),
  }),
  publicSettings('Layout > User_Interface', {
    UI_Allow_room_names_with_special_chars: false,
    UI_Click_Direct_Message: false,
    UI_DisplayRoles: true,
    UI_Show_top_navbar_embedded_layout: false,
    UI_Use_Real_Name: true,
  }),
  publicSettings('Layout > Colors', {
    'theme-color-pn-color-primary': color('#2f343d'),
    'theme-color-pn-color-button-primary': color('#1966d8'),
    'theme-color-pn-color-link-active': color('#1d74f5'),
  }),
]
