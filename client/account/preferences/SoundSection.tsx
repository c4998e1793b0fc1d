/*
 * Renders the sound preferences: two lists of sounds, the switch for muting and the volume. Each
 * list offers none, the usual sound and then the custom sounds, and choosing an entry both updates
 * the form and plays it. The value of the usual sound is its name in lower case, so 'Door' is
 * stored as 'door'.
 */
import { t } from '../../foundation/language/texts'
import type { Binding } from '../../shell/forms/Field'
import { FormSection } from '../../shell/forms/FormSection'
import { TrueOrFalse } from '../../shell/forms/RadioGroup'
import { Select } from '../../shell/forms/Select'
import { Slider } from '../../shell/forms/Slider'
import { CustomSounds } from '../../shell/sounds'
import type { SectionProps } from './controls'

/** Plays the sound that is chosen. */
const SoundSelect = (props: { label: string; usual: 'Door' | 'Chime'; field: Binding<string | undefined> }) => (
  <Select
    label={props.label}
    options={[
      { value: 'none', label: t('None') },
      { value: props.usual.toLowerCase(), label: `${props.usual} (${t('Default')})` },
      ...CustomSounds.getList().map(({ _id, name = _id }) => ({ value: _id, label: name })),
    ]}
    {...props.field}
    onChange={(sound) => {
      // This handler replaces the onChange that came with the spread field, so the choice must be
      // passed on here or the form would not learn of it.
      props.field.onChange(sound)
      // An undefined choice is played as 'none', the value of the first option.
      CustomSounds.play(sound ?? 'none')
    }}
  />
)

export const SoundSection = (props: SectionProps) => (
  <FormSection title={t('Sound')}>
    <SoundSelect label={t('New_Room_Notification')} usual="Door" field={props.form.field('newRoomNotification')} />
    <SoundSelect
      label={t('New_Message_Notification')}
      usual="Chime"
      field={props.form.field('newMessageNotification')}
    />
    <TrueOrFalse label={t('Mute_Focused_Conversations')} {...props.form.field('muteFocusedConversations')} />
    <Slider
      label={t('Notifications_Sound_Volume')}
      min={0}
      max={100}
      {...props.form.field('notificationsSoundVolume')}
    />
  </FormSection>
)
