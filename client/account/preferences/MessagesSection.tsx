/*
 * Draws the preferences for how messages are shown and written. Every control gets its value and
 * handlers by spreading form.field, so the section keeps no state and leaves loading and saving to
 * the form passed in. Two controls appear only under a condition.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { FormSection } from '../../shell/forms/FormSection'
import { OnOrOff, TrueOrFalse } from '../../shell/forms/RadioGroup'
import { Select } from '../../shell/forms/Select'
import { choices, type SectionProps } from './controls'

/**
 * The first item of each choice is the value kept in the form and the second the key of its text,
 * so [2, '24_Hour'] puts 2 into clockMode. Reordering choices is harmless, renumbering them
 * changes what saved preferences mean. The choice about ASCII emojis follows the form's current
 * useEmojis, so it comes and goes before anything is saved, while the one about roles depends on a
 * setting of the server.
 */
export const MessagesSection = (props: SectionProps) => (
  <FormSection title={t('Messages')}>
    <OnOrOff label={t('Unread_Tray_Icon_Alert')} {...props.form.field('unreadAlert')} />
    <Select
      label={t('Message_TimeFormat')}
      options={choices([0, 'Default'], [1, '12_Hour'], [2, '24_Hour'])}
      {...props.form.field('clockMode')}
    />
    <TrueOrFalse label={t('Use_Emojis')} {...props.form.field('useEmojis')} />
    <Show when={props.form.values().useEmojis}>
      <TrueOrFalse label={t('Convert_Ascii_Emojis')} {...props.form.field('convertAsciiEmoji')} />
    </Show>
    <TrueOrFalse label={t('Auto_Load_Images')} {...props.form.field('autoImageLoad')} />
    <TrueOrFalse label={t('Save_Mobile_Bandwidth')} {...props.form.field('saveMobileBandwidth')} />
    <TrueOrFalse label={t('Collapse_Embedded_Media_By_Default')} {...props.form.field('collapseMediaByDefault')} />
    <TrueOrFalse label={t('Hide_usernames')} {...props.form.field('hideUsernames')} />
    <Show when={settings.get('UI_DisplayRoles')}>
      <TrueOrFalse label={t('Hide_roles')} {...props.form.field('hideRoles')} />
    </Show>
    <TrueOrFalse label={t('Hide_flextab')} {...props.form.field('hideFlexTab')} />
    <TrueOrFalse label={t('Hide_Avatars')} {...props.form.field('hideAvatars')} />
    <TrueOrFalse label={t('Hide_Avatars_Sidebar')} {...props.form.field('sidebarHideAvatar')} />
    <Select
      label={t('View_mode')}
      description={t('Message_view_mode_info')}
      options={choices([0, 'Normal'], [1, 'Cozy'], [2, 'Compact'])}
      {...props.form.field('messageViewMode')}
    />
    <Select
      label={t('Enter_Behaviour')}
      description={t('Enter_Behaviour_Description')}
      options={choices(
        ['normal', 'Enter_Normal'],
        ['alternative', 'Enter_Alternative'],
        ['desktop', 'Only_On_Desktop'],
      )}
      {...props.form.field('sendOnEnter')}
    />
  </FormSection>
)
