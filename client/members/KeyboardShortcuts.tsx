/*
 * Lists the keyboard shortcuts as fixed sections, each with a translated purpose and its keys.
 */
import { For } from 'solid-js'
import { t } from '../foundation/language/texts'
import { Markup } from '../platform/markup'
import { template } from '../platform/templates'
import { Panel, PanelBody } from '../shell/widgets/Panel'
import './keyboardShortcuts.css'

/**
 * Pairs of text keys, purpose first and keys second, shown in this order whatever number the key
 * ends in. A purpose with two key combinations appears twice and so gets two sections.
 */
const shortcuts = [
  ['Keyboard_Shortcuts_Open_Channel_Slash_User_Search', 'Keyboard_Shortcuts_Keys_1'],
  ['Keyboard_Shortcuts_Mark_all_as_read', 'Keyboard_Shortcuts_Keys_8'],
  ['Keyboard_Shortcuts_Edit_Previous_Message', 'Keyboard_Shortcuts_Keys_2'],
  ['Keyboard_Shortcuts_Move_To_Beginning_Of_Message', 'Keyboard_Shortcuts_Keys_3'],
  ['Keyboard_Shortcuts_Move_To_Beginning_Of_Message', 'Keyboard_Shortcuts_Keys_4'],
  ['Keyboard_Shortcuts_Move_To_End_Of_Message', 'Keyboard_Shortcuts_Keys_5'],
  ['Keyboard_Shortcuts_Move_To_End_Of_Message', 'Keyboard_Shortcuts_Keys_6'],
  ['Keyboard_Shortcuts_New_Line_In_Message', 'Keyboard_Shortcuts_Keys_7'],
]

/**
 * The keys text is handed to Markup as html, so its translations can carry markup, while the
 * purpose is inserted as plain text.
 */
const KeyboardShortcuts = template('keyboardShortcuts', {
  view: () => (
    <Panel>
      <PanelBody>
        <For each={shortcuts}>
          {([purpose, keys]) => (
            <section class="pn-shortcut">
              <h3>{t(purpose)}</h3>
              <Markup as="p" html={t(keys)} />
            </section>
          )}
        </For>
      </PanelBody>
    </Panel>
  ),
})

declare module '../platform/templates' {
  interface Templates {
    keyboardShortcuts: typeof KeyboardShortcuts
  }
}
