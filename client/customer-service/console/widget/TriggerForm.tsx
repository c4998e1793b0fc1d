/*
 * Creates or edits a livechat trigger: the conditions that fire it and the messages it then sends.
 * The record is turned into a draft by toDraft on load and back by fromDraft on save, and the
 * draft holds more than is sent, such as text typed for a condition kind no longer chosen.
 * Condition and Action keep no state; they report partial changes, which are merged into the
 * form's lists by index. An enabled trigger is validated as a whole, and the view then shows the
 * error only at the entries that cause it.
 */
import { Index, Show } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { APIClient } from '../../../foundation/network/rest'
import { realtime } from '../../../platform/realtime'
import { template } from '../../../platform/templates'
import { createForm } from '../../../shell/forms/createForm'
import type { ErrorText } from '../../../shell/forms/Field'
import { FormSection } from '../../../shell/forms/FormSection'
import { YesOrNo } from '../../../shell/forms/RadioGroup'
import { Select } from '../../../shell/forms/Select'
import { TextArea } from '../../../shell/forms/TextArea'
import { TextField } from '../../../shell/forms/TextField'
import { routingConfig } from '../../routingConfig'
import { changedAt, FormPage, returnTo } from '../formParts'
import type { Screen } from '../screen'
import { type ActionDraft, type ConditionDraft, fromDraft, isNeverMet, toDraft } from './triggerDraft'

/**
 * Encoding keeps the id a single path segment even if it holds a slash or a question mark.
 */
const fetchTrigger = async (id: string) =>
  (await APIClient.v1.get(`livechat/triggers/${encodeURIComponent(id)}`)).trigger

const Condition = (props: {
  of: ConditionDraft
  /**
   * Given only for a condition whose pattern doesn't compile, such as a lone "(". An empty pattern
   * is valid and passes.
   */
  error?: ErrorText
  /**
   * Takes just the fields that change. Choosing another kind sends only the name, so the texts in
   * values stay. After "^/shop" for page-url, a switch to time-on-site and "30", the draft holds
   * both, and fromDraft sends time-on-site with "30".
   */
  onChange: (change: Partial<ConditionDraft>) => void
}) => {
  const isTime = () => props.of.name === 'time-on-site'
  const hint = () => (isTime() ? t('Time_in_seconds') : t('Enter_a_regex'))
  // The text field is keyed by the kind and so is built anew when the kind changes. Its handler
  // thus always writes under the kind it was made for.
  return (
    <div class="console-row">
      <Select
        aria-label={t('Condition')}
        options={[
          { value: 'page-url', label: t('Visitor_page_URL') },
          { value: 'time-on-site', label: t('Visitor_time_on_site') },
        ]}
        value={props.of.name}
        onChange={(name) => props.onChange({ name })}
      />
      <Show when={props.of.name} keyed>
        {(name) => (
          <TextField
            verbatim
            type={isTime() ? 'number' : 'text'}
            aria-label={hint()}
            placeholder={hint()}
            value={props.of.values[name]}
            error={props.error}
            onChange={(value) => props.onChange({ values: { ...props.of.values, [name]: value } })}
          />
        )}
      </Show>
    </div>
  )
}

/**
 * The first select has a single option and no handler, since fromDraft writes "send-message" for
 * every action. A name typed for a custom agent stays in the draft if another sender is chosen,
 * but is sent only with "custom".
 */
const Action = (props: {
  of: ActionDraft
  error?: ErrorText
  /**
   * Off or undefined, it disables the queue option but leaves it in the list.
   */
  mayUseQueue?: boolean
  onChange: (change: Partial<ActionDraft>) => void
}) => (
  <>
    <div class="console-row">
      <Select
        aria-label={t('Action')}
        options={[{ value: 'send-message', label: t('Send_a_message') }]}
        value="send-message"
      />
      <Select
        aria-label={t('Sender')}
        options={[
          { value: '', label: t('Select_an_option') },
          { value: 'queue', label: t('Impersonate_next_agent_from_queue'), disabled: !props.mayUseQueue },
          { value: 'custom', label: t('Custom_agent') },
        ]}
        value={props.of.sender}
        error={props.error}
        onChange={(sender) => props.onChange({ sender })}
      />
    </div>
    <Show when={props.of.sender === 'custom'}>
      <TextField
        aria-label={t('Name_of_agent')}
        placeholder={t('Name_of_agent')}
        value={props.of.name}
        onChange={(name) => props.onChange({ name })}
      />
    </Show>
  </>
)

export const TriggerForm = template('livechatTriggersForm', {
  setup: (data: Screen) => ({
    routing: routingConfig(),
    form: createForm({
      // The id keeps the entries of different triggers apart. For a new trigger it is undefined.
      keptAs: () => ['Triggers', data._id],
      // Without an id the draft comes from an empty record: one page-url condition with no text,
      // one action with no sender and one empty message. Its enabled is undefined, which skips the
      // checks below and is saved as false.
      load: async () => toDraft(data._id ? await fetchTrigger(data._id) : {}),
      // One that could never fire may be kept for later, but not be switched on.
      validate: ({ enabled, conditions, actions }) =>
        enabled
          ? {
              conditions: conditions.some(isNeverMet) && t('Invalid_regular_expression'),
              actions:
                actions.some(({ sender }) => !sender) && t('error-the-field-is-required', { field: t('Sender') }),
            }
          : {},
      // The draft's _id goes along unchanged, so it is undefined for a new trigger.
      save: (draft) => realtime.call('livechat:saveTrigger', fromDraft(draft)),
      onSaved: returnTo('livechat-triggers'),
    }),
  }),
  // Messages are held beside the actions under the same index, so the two must stay in step:
  // fromDraft gives action 1 the text of messages[1]. That is why the text area sits outside
  // Action and sets its own part of the form.
  view: ({ form, routing }, data) => (
    <FormPage title={data.title} form={form} back="livechat-triggers">
      <YesOrNo label={t('Enabled')} {...form.field('enabled')} />
      <YesOrNo label={t('Run_only_once_for_each_visitor')} {...form.field('runOnce')} />
      <TextField label={t('Name')} {...form.field('name')} />
      <TextField label={t('Description')} {...form.field('description')} />
      <FormSection title={t('Condition')}>
        <Index each={form.values().conditions}>
          {(condition, index) => (
            <Condition
              of={condition()}
              error={isNeverMet(condition()) ? form.field('conditions').error : undefined}
              onChange={(change) => form.set('conditions', changedAt(form.values().conditions, index, change))}
            />
          )}
        </Index>
      </FormSection>
      <FormSection title={t('Action')}>
        <Index each={form.values().actions}>
          {(action, index) => (
            <>
              <Action
                of={action()}
                error={action().sender ? undefined : form.field('actions').error}
                mayUseQueue={routing().enableTriggerAction}
                onChange={(change) => form.set('actions', changedAt(form.values().actions, index, change))}
              />
              <TextArea
                label={t('Message')}
                rows={3}
                value={form.values().messages[index]}
                changed={form.values().messages[index] !== form.stored().messages[index]}
                onChange={(text) => form.set('messages', { ...form.values().messages, [index]: text }, true)}
              />
            </>
          )}
        </Index>
      </FormSection>
    </FormPage>
  ),
})
