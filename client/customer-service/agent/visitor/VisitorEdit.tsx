/*
 * Lets an agent change a visitor's details and the topic, tags and custom fields of the chat in a
 * single form. The records come from loadVisitorForm as form values, the view binds its inputs to
 * them through form.field, and saveVisitorForm gets them back on saving. The loaded records travel
 * inside the form values, under loaded, so that titles, field definitions and usable tags come
 * from the same load as the text being edited.
 */
import { For } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { computed } from '../../../platform/reactivity'
import { template } from '../../../platform/templates'
import { createForm, type FormState } from '../../../shell/forms/createForm'
import type { Binding } from '../../../shell/forms/Field'
import { Form } from '../../../shell/forms/Form'
import { FormSection } from '../../../shell/forms/FormSection'
import { SaveBar } from '../../../shell/forms/SaveBar'
import { TextField } from '../../../shell/forms/TextField'
import { toast } from '../../../shell/overlays/toasts'
import { ChipsField } from '../../ChipsField'
import type { CustomField, CustomValues } from '../../records'
import type { FormDetails } from './details'
import { loadVisitorForm, mayRemoveTag, saveVisitorForm, type VisitorValues } from './visitorForm'

/**
 * Each change hands back a copy of the whole value object with one key replaced, so fields that
 * were not touched keep their text. A field counts as changed by comparing its own key with the
 * stored one.
 */
const CustomFields = (props: Binding<CustomValues> & { fields: CustomField[]; stored: CustomValues }) => (
  <For each={props.fields}>
    {({ _id, label }) => (
      <TextField
        name={_id}
        label={label}
        value={props.value[_id]}
        changed={props.value[_id] !== props.stored[_id]}
        onChange={(text) => props.onChange({ ...props.value, [_id]: text }, true)}
      />
    )}
  </For>
)

/** Edits a visitor and their conversation in one save. */
export const VisitorEdit = template('visitorEdit', {
  setup: (data: FormDetails & { visitorId?: string }) => {
    const form: FormState<VisitorValues> = createForm({
      // The key holds both ids, as a visitor can have several chats and the form edits one of
      // them.
      keptAs: () => ['Visitor_Info', `${data.roomId} ${data.visitorId}`],
      // Without a visitor id there is nothing to fetch yet, so this gives undefined instead of
      // asking the server.
      load: () => (data.visitorId ? loadVisitorForm(data.visitorId, data.roomId) : undefined),
      async save(values) {
        // A rejected save throws here, which skips the success message below.
        await saveVisitorForm(values)
        toast.success(t('Saved'))
      },
      // What has been typed since is still to be saved.
      onSaved: () => form.changed() || data.save(),
    })
    const loaded = computed(() => form.values().loaded)
    return {
      form,
      loaded,
      // Stays undefined where the server defines no tags; the view then asks for free text instead
      // of a choice.
      tagOptions: () => loaded().usableTags?.map((name) => ({ value: name, label: name })),
      // A tag that the agent may not use himself is still shown, but without the right to remove
      // it.
      chips: () =>
        form
          .values()
          .tags.map((name) => ({ value: name, label: name, removable: mayRemoveTag(name, loaded().usableTags) })),
    }
  },
  view: ({ form, loaded, tagOptions, chips }, data) => (
    <Form form={form}>
      <FormSection title={loaded().visitor.username}>
        <TextField label={t('Name')} {...form.field('name')} />
        <TextField label={t('Email')} inputmode="email" verbatim {...form.field('email')} />
        <TextField label={t('Phone')} type="tel" disabled={Boolean(loaded().room.sms)} {...form.field('phone')} />
        <CustomFields
          fields={loaded().fields.visitor}
          stored={form.stored().visitorData}
          {...form.field('visitorData')}
        />
      </FormSection>
      <FormSection title={t('Conversation')}>
        <TextField label={t('Topic')} {...form.field('topic')} />
        <ChipsField
          label={t('Tags')}
          placeholder={t(tagOptions() ? 'Select_tag' : 'Enter_a_tag')}
          options={tagOptions()}
          chips={chips()}
          entry={form.field('tag')}
          {...form.field('tags')}
        />
        <CustomFields fields={loaded().fields.room} stored={form.stored().roomData} {...form.field('roomData')} />
      </FormSection>
      <SaveBar form={form} onCancel={data.cancel} />
    </Form>
  ),
})
