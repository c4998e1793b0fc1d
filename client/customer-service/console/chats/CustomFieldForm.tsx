/*
 * Draws the form on which a custom field of the chats is added or changed. The screen's _id
 * decides which: with one the record is fetched over REST, without one the form starts from
 * defaults. createForm gets the functions that load, check and save the values, and the view only
 * binds its inputs to them. Saving goes over the realtime connection, and the list is where a
 * saved form returns to.
 */
import { t } from '../../../foundation/language/texts'
import { APIClient } from '../../../foundation/network/rest'
import { realtime } from '../../../platform/realtime'
import { template } from '../../../platform/templates'
import { createForm } from '../../../shell/forms/createForm'
import { Select } from '../../../shell/forms/Select'
import { TextField } from '../../../shell/forms/TextField'
import { FormPage, returnTo } from '../formParts'
import type { CustomFieldData } from '../records'
import type { Screen } from '../screen'

/**
 * The result carries an _id only for a stored field, and its field value is that same _id.
 */
const loadField = async (id?: string): Promise<CustomFieldData & { _id?: string }> => {
  if (!id) return { field: '', label: '', scope: 'visitor', visibility: 'visible', regexp: '' }
  const { customField } = await APIClient.v1.get(`livechat/custom-fields/${encodeURIComponent(id)}`)
  if (!customField) throw new Error('Not_found_or_not_allowed')
  const { _id, label, scope, visibility, regexp } = customField
  return { _id, field: _id, label, scope, visibility, regexp: regexp ?? '' }
}

export const CustomFieldForm = template('livechatCustomFieldForm', {
  setup: (data: Screen) => ({
    form: createForm({
      keptAs: () => ['Custom_Fields', data._id],
      load: () => loadField(data._id),
      // An entry is false when the value will do and a message when not: "order-id" passes, "order
      // id" fails on its space, and an empty name fails because + wants at least one character.
      validate: ({ field, label }) => ({
        field: !/^[\w-]+$/.test(field) && t('error-invalid-custom-field-name'),
        label: !label.trim() && t('Please_fill_a_label'),
      }),
      // _id goes as an argument of its own, undefined for a new field, so it is taken out of the
      // values first.
      save: ({ _id, ...values }) =>
        realtime.call('livechat:saveCustomField', _id, { ...values, regexp: values.regexp.trim() }),
      onSaved: returnTo('livechat-customfields'),
    }),
  }),
  view: ({ form }, data) => (
    <FormPage title={data.title} form={form} back="livechat-customfields">
      <TextField
        label={t('Field')}
        placeholder={t('Field')}
        verbatim
        readOnly={Boolean(data._id)}
        {...form.field('field')}
      />
      <TextField label={t('Label')} placeholder={t('Label')} {...form.field('label')} />
      <Select
        label={t('Scope')}
        options={[
          { value: 'visitor', label: t('Visitor') },
          { value: 'room', label: t('Room') },
        ]}
        {...form.field('scope')}
      />
      <Select
        label={t('Visibility')}
        options={[
          { value: 'visible', label: t('Visible') },
          { value: 'hidden', label: t('Hidden') },
        ]}
        {...form.field('visibility')}
      />
      <TextField
        label={t('Regexp_validation')}
        placeholder={t('Regexp_validation')}
        verbatim
        {...form.field('regexp')}
      />
    </FormPage>
  ),
})
