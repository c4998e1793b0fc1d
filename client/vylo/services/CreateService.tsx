/*
 * Draws the form that creates a service for one of the user's organisations. The form object holds
 * the values, and the fields read and write them through it. Saving turns the chosen people and
 * the organisation's id into what the server method takes, then has an open list load again. After
 * that the opener is told, the menu closes and the list of services is shown.
 */
import type { UserRef } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { getUserOrganizations } from '../../foundation/users/organizations'
import { accounts } from '../../platform/accounts'
import { realtime } from '../../platform/realtime'
import { router } from '../../platform/router'
import { template } from '../../platform/templates'
import { menu } from '../../shell/drawer/menu'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { FormButtons } from '../../shell/forms/FormButtons'
import { Select } from '../../shell/forms/Select'
import { TextArea } from '../../shell/forms/TextArea'
import { TextField } from '../../shell/forms/TextField'
import { cleanName } from '../../shell/widgets/cleanName'
import { UserPicker } from '../../shell/widgets/UserPicker'
import { currentOrganization } from '../currentRole'
import { organizationName } from '../organizations'
import { serviceList } from './ServiceList'

// @texts SERVICE_*

const organizations = () => getUserOrganizations({ userId: accounts.userId() })

const CreateService = template('vyloCreateService', {
  setup: (data: { onCreate?: () => void }) => {
    // The user's current organisation is chosen in advance. It is read once, when the form is set
    // up, so a later switch of organisation doesn't change what is being filled in.
    const blank = { name: '', description: '', employees: [] as UserRef[], organizationId: currentOrganization()?.id }
    const form = createForm({
      load: () => blank,
      async save({ name, description, employees, organizationId }) {
        // The form keeps only the id, so the organisation is looked up again on saving. If the
        // user no longer belongs to it, `null` is sent.
        const chosen = organizations().find(({ id }) => id === organizationId)
        // Copies just the fields that the method declares, and leaves out whatever else the record
        // holds.
        const organization = chosen ? { id: chosen.id, name: chosen.name, abbreviation: chosen.abbreviation } : null
        const usernames = employees.map(({ username }) => username!)
        // A refusal rejects here, so the list isn't told of a service that doesn't exist.
        await realtime.call('createService', { name, description, usernames, organization })
        serviceList.changed()
      },
      onSaved() {
        data.onCreate?.()
        menu.close()
        // Hands on the current query, which the change of page would otherwise not be given.
        router.go('services', {}, router.queryParams())
      },
    })
    const employees = () => form.values().employees
    return {
      form,
      employees,
      // The description may stay empty. The other three are needed, and an empty list of employees
      // counts as missing because its length is 0.
      isComplete: () => Boolean(form.values().name && form.values().organizationId && employees().length),
    }
  },
  view: ({ form, ...dialog }) => (
    <Form form={form}>
      <TextField label={`${t('SERVICE_NAME')} *`} icon="edit" autocomplete="off" {...form.field('name')} />
      <UserPicker
        multiple
        autofocus
        name="employees"
        label={`${t('EMPLOYEES')} *`}
        clean={cleanName}
        chosen={dialog.employees()}
        onChange={(users) => form.set('employees', users)}
      />
      <Select
        label={`${t('ORGANIZATION')} *`}
        placeholder={t('NO_ORGANIZATION')}
        options={organizations().map((one) => ({ value: one.id, label: organizationName(one) }))}
        {...form.field('organizationId')}
      />
      <TextArea label={t('Description')} rows={5} {...form.field('description')} />
      <FormButtons form={form} text={t('Create')} disabled={!dialog.isComplete()} />
    </Form>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    vyloCreateService: typeof CreateService
  }
}
