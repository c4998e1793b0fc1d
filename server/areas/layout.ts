import { publicSettings } from '../core/settings'

const color = (value: string) => ({ value, type: 'color' as const, allowedTypes: ['color', 'expression'] })

export const settings = [
  publicSettings('Layout > Content', {
    Layout_Home_Body: {
      value:
        '<h2>Welcome to Parlonet</h2><p>Your rooms are in the sidebar. Whoever you look for, the search there finds them.</p>',
      type: 'code',
      code: 'text/html',
      multiline: true,
    },
    Layout_Home_Title: 'Home',
    Layout_Legal_Notice: {
      value: 'This is a sample of a legal notice.',
      type: 'code',
      code: 'text/html',
      multiline: true,
    },
    Layout_Login_Terms: { value: '', type: 'code', code: 'text/html', multiline: true },
    Layout_Privacy_Policy: {
      value: 'This is a sample of a privacy policy.',
      type: 'code',
      code: 'text/html',
      multiline: true,
    },
    Layout_Terms_of_Service: {
      value: 'These are sample terms of service.',
      type: 'code',
      code: 'text/html',
      multiline: true,
    },
  }),
  publicSettings('Layout > Custom_Scripts', {
    Custom_Script_Logged_In: { value: '', type: 'code', code: 'javascript', multiline: true },
    Custom_Script_Logged_Out: { value: '', type: 'code', code: 'javascript', multiline: true },
    Custom_Script_On_Logout: { value: '', type: 'code', code: 'javascript', multiline: true },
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
