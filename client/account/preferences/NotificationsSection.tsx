/*
 * Renders the notification part of the preferences form: a row for the browser's permission, then
 * the duration, the interaction switch and three lists of modes. The fields keep no state here,
 * since each is bound by name to the form that the caller passes in. The permission row stands
 * apart from the form's values, and its buttons act at once. Before each list of modes comes an
 * entry for the server's default, which names the mode the server uses when that mode is in the
 * list.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { serverDefault } from '../../foundation/users/preferences'
import { BrimchatNotification } from '../../notifications/BrimchatNotification'
import { FormSection } from '../../shell/forms/FormSection'
import { NumberField } from '../../shell/forms/NumberField'
import { OnOrOff } from '../../shell/forms/RadioGroup'
import { Select } from '../../shell/forms/Select'
import { choices, globalPlaceholder, type SectionProps } from './controls'

const pushModes = () => choices<string>(['all', 'All_messages'], ['mentions', 'Mentions'], ['nothing', 'Nothing'])

/**
 * Has two modes where the push list has three. The value 'mentions' goes with the text key that
 * ends in All, so a value can't be told from its text here.
 */
const emailModes = () =>
  choices<string>(['nothing', 'Email_Notification_Mode_Disabled'], ['mentions', 'Email_Notification_Mode_All'])

/**
 * With a server mode of 'mentions', the push list begins with the text of Default followed by the
 * text of Mentions in brackets. The value stays 'default', so choosing this entry does not fix the
 * mode that the label names.
 */
const withDefault = (modes: ReturnType<typeof pushModes>, serverMode: string | undefined) => {
  // A server mode that is undefined or not among the modes finds no label, and the entry then
  // reads just Default.
  const label = modes.find(({ value }) => value === serverMode)?.label
  return [{ value: 'default', label: label ? `${t('Default')} (${label})` : t('Default') }, ...modes]
}

/**
 * Two sources can disagree, so a definite answer from either one counts, and 'granted' is looked
 * for before 'denied'. One 'granted' and one 'denied' therefore give 'granted', and no definite
 * answer gives 'default'.
 */
const permission = () => {
  // The optional chaining covers browsers that have no Notification on window.
  const answers = [BrimchatNotification.notificationStatus.get(), window.Notification?.permission]
  return (['granted', 'denied'] as const).find((answer) => answers.includes(answer)) ?? 'default'
}

const permissionTexts = {
  granted: 'Desktop_Notifications_Enabled',
  denied: 'Desktop_Notifications_Disabled',
  default: 'Desktop_Notifications_Not_Enabled',
}

/**
 * The duration comes from the form's values and not from the stored preference, so the test
 * follows what the page holds.
 */
const sendTest = (duration: number | undefined) =>
  BrimchatNotification.notify({
    duration,
    payload: { sender: { username: 'vylo.bot' } },
    title: t('Desktop_Notification_Test'),
    text: t('This_is_a_desktop_notification'),
  })

/**
 * The permission picks the button: 'granted' offers the test, 'default' offers the request, and
 * 'denied' has none, because a browser that was told no does not ask again on behalf of a page.
 */
export const NotificationsSection = (props: SectionProps) => {
  // Any value but true, undefined included, disables the list of email modes and swaps its
  // description for the one about the refusal.
  const mayEmail = () => settings.get('Accounts_AllowEmailNotifications') === true
  return (
    <FormSection title={t('Notifications')}>
      <div class="pn-input">
        <span class="pn-input__label">{t('Desktop_Notifications')}</span>
        <Show when={permission() === 'granted'}>
          <button
            type="button"
            class="pn-button"
            onClick={() => sendTest(props.form.values().desktopNotificationDuration)}
          >
            {t('Test_Desktop_Notifications')}
          </button>
        </Show>
        <Show when={permission() === 'default'}>
          <button type="button" class="pn-button" onClick={BrimchatNotification.getDesktopPermission}>
            {t('Enable_Desktop_Notifications')}
          </button>
        </Show>
        <p class="pn-input__notes pn-input__description" role="status">
          {t(permissionTexts[permission()])}
        </p>
      </div>
      <NumberField
        label={t('Notification_Duration')}
        min={0}
        placeholder={globalPlaceholder('desktopNotificationDuration')}
        {...props.form.field('desktopNotificationDuration')}
      />
      <OnOrOff
        label={t('Notification_RequireInteraction')}
        description={t('Only_works_with_chrome_version_greater_50')}
        {...props.form.field('desktopNotificationRequireInteraction')}
      />
      <Select
        label={t('Notification_Desktop_Default_For')}
        options={withDefault(pushModes(), serverDefault('desktopNotifications'))}
        {...props.form.field('desktopNotifications')}
      />
      <Select
        label={t('Notification_Mobile_Default_For')}
        options={withDefault(pushModes(), serverDefault('mobileNotifications'))}
        {...props.form.field('mobileNotifications')}
      />
      <Select
        label={t('Email_Notification_Mode')}
        options={withDefault(emailModes(), serverDefault('emailNotificationMode'))}
        disabled={!mayEmail()}
        description={
          mayEmail()
            ? t('You_need_to_verifiy_your_email_address_to_get_notications')
            : t('Email_Notifications_Change_Disabled')
        }
        {...props.form.field('emailNotificationMode')}
      />
    </FormSection>
  )
}
