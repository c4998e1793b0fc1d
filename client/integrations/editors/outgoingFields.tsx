/*
 * Draws the outgoing editor's own fields, in one group for the main section and one for the
 * advanced section. The chosen event decides which of them appear, and the retry switch decides on
 * the retry settings. Hiding a field does not empty it: the value stays in the form, and
 * `outgoingFields` settles at saving what is sent.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import type { FormState } from '../../shell/forms/createForm'
import { NumberField } from '../../shell/forms/NumberField'
import { TrueOrFalse } from '../../shell/forms/RadioGroup'
import { Select } from '../../shell/forms/Select'
import { TextArea } from '../../shell/forms/TextArea'
import { TextField } from '../../shell/forms/TextField'
import { outgoingEvent, retryDelays } from '../records'
import { destinationHint, EnabledAndName, hints, optional, ScriptFields, SenderFields } from './fields'
import type { OutgoingValues } from './values'

interface Props {
  /**
   * The full outgoing form, which also fits the shared groups, as they ask only for the fields
   * common to both editors.
   */
  form: FormState<OutgoingValues>
}

/**
 * Call it where the answer is needed and don't keep the result: it reads the form each time, which
 * lets the fields follow a change of event. It needs a chosen event, and the editor draws both
 * groups only when there is one.
 */
const used = (props: Props) => outgoingEvent(props.form.values().event).use

/**
 * "sendMessage" brings up the channel and the trigger words, "fileUploaded" the channel alone,
 * "userCreated" the target room, and "roomArchived" none of the three. The conditions must match
 * those in `outgoingErrors`, or a save could be refused over a field that the user cannot see. The
 * token can be edited here and is sent, unlike that of an incoming webhook.
 */
export const DetailFields = (props: Props) => (
  <>
    <EnabledAndName form={props.form} />
    <Show when={used(props).channel}>
      <TextField
        label={t('Channel')}
        placeholder={t('User_or_channel_name')}
        verbatim
        description={hints(t('Channel_to_listen_on'), destinationHint(), t('Integrations_for_all_channels'))}
        {...props.form.field('channel')}
      />
    </Show>
    <Show when={used(props).triggerWords}>
      <TextField
        label={optional(t('Trigger_Words'))}
        verbatim
        description={hints(t('Trigger_Words_Description'), t('Separate_multiple_words_with_commas'))}
        {...props.form.field('triggerWords')}
      />
    </Show>
    <Show when={used(props).targetRoom}>
      <TextField
        label={t('TargetRoom')}
        placeholder={t('User_or_channel_name')}
        verbatim
        description={hints(t('TargetRoom_Description'), destinationHint())}
        {...props.form.field('targetRoom')}
      />
    </Show>
    <TextArea
      label={t('URLs')}
      class="integration-urls"
      spellcheck={false}
      description={t('URLs_Description')}
      {...props.form.field('urls')}
    />
    <TrueOrFalse
      label={t('Impersonate_user')}
      description={t('Impersonate_user_description')}
      {...props.form.field('impersonateUser')}
    />
    <SenderFields form={props.form} />
    <TextField label={optional(t('Token'))} verbatim {...props.form.field('token')} />
    <ScriptFields form={props.form} />
  </>
)

/**
 * With retries switched off, count and delay disappear and the defaults are sent in their place,
 * though the typed ones return if the switch goes on again before saving. The last two options
 * concern trigger words, so they show only for events that use them and are otherwise sent as
 * false.
 */
export const AdvancedFields = (props: Props) => (
  <>
    <TrueOrFalse
      label={t('Integration_Retry_Failed_Url_Calls')}
      description={t('Integration_Retry_Failed_Url_Calls_Description')}
      {...props.form.field('retryFailedCalls')}
    />
    <Show when={props.form.values().retryFailedCalls}>
      <NumberField
        label={t('Integration_Retry_Count')}
        description={t('Integration_Retry_Count_Description')}
        {...props.form.field('retryCount')}
      />
      <Select
        label={t('Integration_Retry_Delay')}
        description={hints(t('Integration_Retry_Delay_Description'))}
        options={retryDelays.map((value) => ({ value, label: value }))}
        {...props.form.field('retryDelay')}
      />
    </Show>
    <Show when={used(props).triggerWords}>
      <TrueOrFalse
        label={t('Integration_Word_Trigger_Placement')}
        description={t('Integration_Word_Trigger_Placement_Description')}
        {...props.form.field('triggerWordAnywhere')}
      />
      <TrueOrFalse
        label={t('Integration_Run_When_Message_Is_Edited')}
        description={t('Integration_Run_When_Message_Is_Edited_Description')}
        {...props.form.field('runOnEdits')}
      />
    </Show>
  </>
)
