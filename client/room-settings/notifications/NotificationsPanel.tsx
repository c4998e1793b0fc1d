/*
 * Shows a user's notification settings for one room as a form in the room's side panel. The form
 * object from setup holds the values; the fields read and write them through bindings, and the
 * save bar sends or drops the changes. The small components below turn a stored value into options
 * and a summary text, where the value for "no choice of my own" reads as a hint at the account's
 * preference.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { template } from '../../platform/templates'
import type { RoomPanelData } from '../../rooms/roomPanel'
import type { Binding } from '../../shell/forms/Field'
import { Form } from '../../shell/forms/Form'
import { FormSection } from '../../shell/forms/FormSection'
import { SaveBar } from '../../shell/forms/SaveBar'
import { DoubleSwitch } from '../../shell/forms/SwitchField'
import { Icon } from '../../shell/look/Icon'
import { CustomSounds } from '../../shell/sounds'
import { ChoiceField } from '../ChoiceField'
import { accountSound, createNotificationsForm, previewSound } from './notificationsForm'

const NotificationsPanel = template('pushNotificationsFlexTab', {
  setup: (data: RoomPanelData) => ({ form: createNotificationsForm(data.rid) }),
  // Two of the switches show the opposite of what is stored: with disableNotifications false the
  // switch stands on, and turning it off stores true. The mention switch is bound directly, since
  // its "on" side is the muting itself. While notifications are disabled the sections below are
  // hidden, but their values stay in the form.
  view: ({ form }, data) => (
    <Form form={form}>
      <DoubleSwitch
        off={{ label: t('Turn_OFF'), description: t('Mute_all_notifications') }}
        on={{ label: t('Turn_ON'), description: t('Receive_alerts') }}
        value={!form.values().disableNotifications}
        onChange={(on) => form.set('disableNotifications', !on)}
      />
      <DoubleSwitch
        off={{ label: t('Receive_Group_Mentions') }}
        on={{ label: t('Mute_Group_Mentions') }}
        {...form.field('muteGroupMentions')}
      />
      <DoubleSwitch
        off={{ label: t('Hide_counter'), description: t('Do_not_display_unread_counter') }}
        on={{ label: t('Show_counter'), description: t('Display_unread_counter') }}
        value={!form.values().hideUnreadStatus}
        onChange={(on) => form.set('hideUnreadStatus', !on)}
      />
      <Show when={!form.values().disableNotifications}>
        <FormSection icon="computer" title={t('Desktop')}>
          <Level label={t('Alerts')} {...form.field('desktopNotifications')} />
          <Level label={t('Audio')} {...form.field('audioNotifications')} />
          <Sound {...form.field('audioNotificationValue')} />
          <Duration {...form.field('desktopNotificationDuration')} />
        </FormSection>
        <FormSection icon="mobile" title={t('Mobile')}>
          <Level label={t('Alerts')} {...form.field('mobilePushNotifications')} />
        </FormSection>
        <FormSection icon="mail" title={t('Email')}>
          <Level label={t('Alerts')} {...form.field('emailNotifications')} />
        </FormSection>
      </Show>
      <SaveBar form={form} onCancel={() => data.tabBar.close()} />
    </Form>
  ),
})

/**
 * The keys are the values that get stored, the words are text keys, and their order is that of the
 * options.
 */
const levels = { default: 'Default', all: 'All_messages', mentions: 'Mentions', nothing: 'Nothing' }

const Level = (props: Binding<string> & { label: string }) => {
  const options = () => Object.entries(levels).map(([value, key]) => ({ value, label: t(key) }))
  // Leaves out "default" on purpose, so that the lookup finds nothing and the account hint is
  // shown: "mentions" gives the label of Mentions, "default" gives undefined and thus the hint.
  const own = () => options().find(({ value }) => value === props.value && value !== 'default')
  return <ChoiceField {...props} options={options()} text={own()?.label ?? t('Use_account_preference')} />
}

const Sound = (props: Binding<string>) => {
  // Built anew on each call, so the list follows the sounds known at that time. A sound without a
  // name is shown by its id.
  const options = () => [
    { value: 'none', label: t('None') },
    { value: accountSound, label: t('Default') },
    ...CustomSounds.getList().map(({ _id, name = _id }) => ({ value: _id, label: name })),
  ]
  const own = () => options().find(({ value }) => value === props.value && value !== accountSound)
  return (
    <ChoiceField {...props} label={t('Sound')} options={options()} text={own()?.label ?? t('Use_account_preference')}>
      <button
        type="button"
        class="pn-tool pn-tool--small"
        aria-label={t('Play')}
        onClick={() => previewSound(props.value)}
      >
        <Icon name="play" />
      </button>
    </ChoiceField>
  )
}

const seconds = (count: number) => `${count} ${t('seconds')}`

/**
 * Zero means that the room has no duration of its own. A value of 3 is offered as "3 seconds" and
 * summed up with the word for duration before it, while 0 is offered as the default and summed up
 * as the fallback to wider settings.
 */
const Duration = (props: Binding<number>) => (
  <ChoiceField
    {...props}
    label={t('Notifications_Duration')}
    options={[0, 1, 2, 3, 4, 5].map((value) => ({ value, label: value ? seconds(value) : t('Default') }))}
    text={props.value ? `${t('Duration')} ${seconds(props.value)}` : t('Use_User_Preferences_or_Global_Settings')}
  />
)

declare module '../../platform/templates' {
  interface Templates {
    pushNotificationsFlexTab: typeof NotificationsPanel
  }
}
