/*
 * Creates a role or edits an existing one, with the users who hold it listed beneath once the role
 * is in the `Roles` collection. That collection is filled apart from the answers to the calls made
 * here, so either may come first. `created` bridges the gap after a new role is saved, and
 * `deletion.running` the one while a role is being deleted. After creation the page goes on to the
 * role's own address.
 */
import { Show } from 'solid-js'
import { Roles } from '../../foundation/data/collections'
import type { RoleRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { realtime } from '../../platform/realtime'
import { oneAtATime } from '../../platform/requests'
import { router } from '../../platform/router'
import { template } from '../../platform/templates'
import { call } from '../../shell/call'
import { ButtonBar } from '../../shell/forms/ButtonBar'
import { Checkbox } from '../../shell/forms/Checkbox'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { Select } from '../../shell/forms/Select'
import { SaveButton } from '../../shell/forms/SubmitButton'
import { TextField } from '../../shell/forms/TextField'
import { confirmDeletion } from '../../shell/overlays/confirmDeletion'
import { toast } from '../../shell/overlays/toasts'
import { BackLink } from '../../shell/pages/BackLink'
import { Page, PageContent } from '../../shell/pages/Page'
import { DeleteButton } from '../../shell/widgets/RecordButtons'
import './permissions.css'
import { UsersInRole } from './UsersInRole'

/** Edits the role of that name, or without one creates a role. */
export const RolePage = (props: { name?: string }) => (
  <Page title={t('Role_Editing')}>
    <BackLink route="admin-permissions" text={t('Back_to_permissions')} />
    <PageContent>
      <div class="pn-column">
        <RoleForm name={props.name} />
        <Show when={Roles.findOne(props.name ?? '')}>{(role) => <UsersInRole role={role()} />}</Show>
      </div>
    </PageContent>
  </Page>
)

const RoleForm = template('permissionsRole', {
  setup: (data: { name?: string }) => {
    /** A role that was just created, until the list has it. */
    let created: RoleRecord | undefined
    // The list's record wins over `created` as soon as it is there. Without a name in the route
    // there is no role, even just after saving. `created` is a plain variable, so setting it
    // redraws nothing by itself.
    const role = () => (data.name ? (Roles.findOne(data.name) ?? created) : undefined)
    const form = createForm({
      id: 'form-role',
      keptAs: () => ['Role_Editing', data.name],
      // A new role starts with the scope 'Users' and without the two-factor duty, and so does a
      // record that lacks these fields. The name comes from the route, not from the record.
      load: () => ({
        name: data.name ?? '',
        description: role()?.description ?? '',
        scope: role()?.scope ?? 'Users',
        mandatory2fa: role()?.mandatory2fa ?? false,
      }),
      // The server would take it for an edit, and overwrite the other role's fields.
      validate: ({ name }) => ({ name: !data.name && !!Roles.findOne(name.trim()) && t('Role_name_in_use') }),
      async save(values) {
        // Awaited first, so that a refused save neither sets `created` nor reports success.
        await realtime.call('authorization:saveRole', values)
        if (!data.name) created = { _id: values.name, ...values }
        toast.success(t('Saved'))
      },
      // An existing role stays where it is. A new one moves to its own address, and from then on
      // the form edits it.
      onSaved: () => data.name || router.go('admin-permissions-edit', { name: created?.name }),
    })
    // Kept apart from the dialog because its `running` state also disables the delete button and
    // holds back the not-found text.
    const deletion = oneAtATime((name: string) => call('authorization:deleteRole', name))
    return {
      role,
      // A deleted role may be gone before the answer is here, and this page stays until the list has loaded.
      isMissing: () => data.name && !role() && !deletion.running() && router.name() === 'admin-permissions-edit',
      form,
      isDeleting: deletion.running,
      remove: (name: string) =>
        confirmDeletion({
          name,
          // The order matters: once the list drops the role, `role()` would fall back to `created`
          // and keep showing a deleted role, so that is cleared after the server agrees. If the
          // call fails, neither `created` nor the form's input is touched.
          async remove() {
            await deletion.run(name)
            created = undefined
            form.reset()
          },
          leadsTo: 'admin-permissions',
          done: t('Role_removed'),
          timer: 1000,
        }),
    }
  },
  // The name can be typed only for a new role, since an existing one is looked up by it. The
  // delete button needs a known role that isn't protected. `role()` is undefined without a name,
  // so `data.name!` holds there.
  view: ({ role, isMissing, form, isDeleting, remove }, data) => (
    <Show when={!isMissing()} fallback={<p class="pn-empty">{t('Not_found_or_not_allowed')}</p>}>
      <Form form={form}>
        <TextField
          label={t('Role')}
          autocomplete="off"
          verbatim
          disabled={!!data.name}
          autofocus={!data.name}
          {...form.field('name')}
        />
        <TextField
          label={t('Description')}
          description={`${t('Leave the description field blank if you dont want to show the role')}.`}
          autocomplete="off"
          {...form.field('description')}
        />
        <Select
          label={t('Scope')}
          options={[
            { value: 'Users', label: t('Global') },
            { value: 'Subscriptions', label: t('Rooms') },
          ]}
          disabled={role()?.protected}
          {...form.field('scope')}
        />
        <Checkbox label={t('Users must use Two Factor Authentication')} {...form.field('mandatory2fa')} />
        <ButtonBar>
          <Show when={role() && !role()?.protected}>
            <DeleteButton disabled={isDeleting()} onClick={() => remove(data.name!)} />
          </Show>
          <SaveButton form={form} />
        </ButtonBar>
      </Form>
    </Show>
  ),
})
