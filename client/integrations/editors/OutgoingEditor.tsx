/*
 * Edits one outgoing webhook, or writes a new one when the route carries no id. Loading, saving
 * and deletion run through `createEditor`, which gets the outgoing values, check and server calls
 * from here. The chosen event steers the view: until there is one, only its own select is drawn
 * and saving is disabled, and afterwards it decides which detail and advanced fields appear. Both
 * sections write to the same form, so one save sends them together.
 */
import { createSignal, type JSX, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { router } from '../../platform/router'
import { template } from '../../platform/templates'
import { call } from '../../shell/call'
import { Form } from '../../shell/forms/Form'
import { Select } from '../../shell/forms/Select'
import { SubmitButton } from '../../shell/forms/SubmitButton'
import { Page, PageContent } from '../../shell/pages/Page'
import { DeleteButton } from '../../shell/widgets/RecordButtons'
import { BackToIntegrations, ExpandButton, Json, Labelled } from '../parts'
import { mayManage } from '../permissions'
import { outgoingEvents } from '../records'
import { createEditor } from './createEditor'
import { ExampleMessage, examplePayload } from './examples'
import { AdvancedFields, DetailFields } from './outgoingFields'
import { outgoingErrors, outgoingFields, outgoingValues } from './values'

/**
 * The blank entry stands for the empty `event` that a new webhook starts with, so that no event
 * looks chosen before the user picks one. Being a function, it looks up the labels when the select
 * is drawn and not when the module loads.
 */
const eventOptions = () => [
  { value: '', label: '' },
  ...outgoingEvents.map(({ value, label }) => ({ value, label: t(label) })),
]

/**
 * A heading whose content can be folded away. Folding takes the content out of the page instead of
 * hiding it, so children must keep their values outside themselves, as the fields here do in the
 * form.
 */
const Section = (props: { title: string; collapsed?: boolean; children: JSX.Element }) => {
  // `collapsed` is read once, for the first state only; after that the button alone decides.
  const [open, setOpen] = createSignal(!props.collapsed)
  return (
    <section class="integration-section">
      <div class="integration-heading">
        <h2>{props.title}</h2>
        <ExpandButton open={open()} onToggle={() => setOpen(!open())} />
      </div>
      <Show when={open()}>{props.children}</Show>
    </section>
  )
}

export const OutgoingEditor = template('integrationsOutgoing', {
  // Without an id, `outgoingValues` makes up the starting values, a random token among them, so
  // nothing is fetched.
  setup: (data: { id?: string }) =>
    createEditor(data, {
      kind: 'outgoing',
      title: 'Integration_Outgoing_WebHook',
      route: 'admin-integrations-outgoing',
      valuesOf: outgoingValues,
      validate: outgoingErrors,
      // `outgoingFields` drops or resets what the chosen event does not use, so values left in
      // hidden fields are not sent as typed. The record that comes back supplies the id for the
      // route opened next.
      add: (values) => call('addOutgoingIntegration', outgoingFields(values)),
      // Sends the whole set of fields again, not only the changed ones.
      update: (id, values) => call('updateOutgoingIntegration', id, outgoingFields(values)),
      // `createEditor` asks for confirmation before this runs and resets the form after it.
      remove: (id) => call('deleteOutgoingIntegration', id),
    }),
  // The detail and advanced fields look up the event's traits, so they are drawn only inside a
  // check that `event` is not empty. History and deletion need a stored webhook and stay disabled
  // until `data.id` exists.
  view: ({ form, sender, updateExamples, remove }, data) => (
    <Page
      title={t('Integration_Outgoing_WebHook')}
      actions={
        <>
          <button
            type="button"
            class="pn-button"
            disabled={!data.id}
            onClick={() => router.go('admin-integrations-outgoing-history', { id: data.id })}
          >
            {t('History')}
          </button>
          <DeleteButton disabled={!data.id} onClick={() => remove(data.id!)} />
          <SubmitButton form={form} class="save" text={t('Save_changes')} disabled={!form.values().event} />
        </>
      }
    >
      <BackToIntegrations />
      <Show
        when={mayManage('outgoing')}
        fallback={<p class="pn-empty">{t('You_are_not_authorized_to_view_this_page')}</p>}
      >
        <PageContent>
          <Form form={form} class="integration-form" onFocusOut={updateExamples}>
            <Section title={t('Webhook Details')}>
              <Select
                label={t('Event_Trigger')}
                description={t('Event_Trigger_Description')}
                options={eventOptions()}
                {...form.field('event')}
              />
              <Show when={form.values().event}>
                <DetailFields form={form} />
                <Labelled label={t('Responding')}>
                  <p class="pn-input__description">{t('Responding_Description')}</p>
                  <Json value={examplePayload(sender(), 'Response text')} />
                  <p class="pn-input__description">{t('Responding_Rules')}</p>
                </Labelled>
                <ExampleMessage sender={sender()} />
              </Show>
            </Section>
            <Show when={form.values().event}>
              <Section title={t('Integration_Advanced_Settings')} collapsed>
                <AdvancedFields form={form} />
              </Section>
            </Show>
          </Form>
        </PageContent>
      </Show>
    </Page>
  ),
})
