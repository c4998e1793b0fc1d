/*
 * Shows the form that creates a user or edits an existing one, depending on whether `user` is
 * given. `createForm` gets its start values, checks and saving from `saveUser`, while the chosen
 * picture is kept beside the form in `avatar`. A save first asks about roles that are taken away,
 * then sends the values and tells `onChange`; leaving is a separate step after it. An edited user
 * leads back to the card, a new one closes the panel.
 */
import { Show } from 'solid-js'
import type { UserRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { getUserAvatarURL } from '../../foundation/users/avatars'
import { hasPermission } from '../../foundation/users/permissions'
import { autorun, computed, ReactiveVar } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import { AvatarChooser } from '../../shell/forms/AvatarChooser'
import type { AvatarChoice } from '../../shell/forms/avatarChoice'
import { Checkbox } from '../../shell/forms/Checkbox'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { SubmitButton } from '../../shell/forms/SubmitButton'
import { SwitchField } from '../../shell/forms/SwitchField'
import { TextField } from '../../shell/forms/TextField'
import type { ParlonetTabBar } from '../../shell/TabBar'
import { PanelBody, PanelFooter } from '../../shell/widgets/Panel'
import type { UserFields } from '../names'
import { mayTake } from '../userActions'
import { PasswordOptions } from './PasswordOptions'
import { RoleChooser } from './RoleChooser'
import { findErrors, saveUser, valuesOf } from './saveUser'
import './userEdit.css'

/**
 * The card passes these in when it includes the form by its name.
 */
interface Edited {
  /** Without one, the form creates a user. */
  user?: UserRecord
  /** Leaves the form of an existing user: with what was sent, or with nothing after Cancel. */
  back?: (saved?: UserFields) => void
  tabBar?: ParlonetTabBar
  /** Runs after a user was created or changed, also if the form has been left since. */
  onChange?: () => void
}

const UserEdit = template('userEdit', {
  setup: (data: Edited) => {
    // Both are taken once, so the form keeps to the user it was opened with, and `onChange` can
    // still be called after it has been left.
    const { user, onChange } = data
    const avatar = new ReactiveVar<AvatarChoice | undefined>(undefined)
    // A new picture on the server takes the place of the one chosen here.
    const storedAvatar = computed(() => getUserAvatarURL(user?.username))
    // Reading the address makes this run again when it changes; the first run merely sets the
    // empty start value.
    autorun(() => {
      storedAvatar()
      avatar.set(undefined)
    })

    const leave = (saved?: UserFields) => (user ? data.back?.(saved) : data.tabBar?.close())
    // Carries the result of `save` over to `onSaved`, from where the card gets the id to load.
    let sent: UserFields | undefined
    const form = createForm({
      // The id keeps the entries for one user apart from those for another.
      keptAs: () => ['User_Info', user?._id],
      load: () => valuesOf(user),
      validate: findErrors,
      withToasts: true,
      async save(values) {
        // Only roles the user had and the form lacks: from `admin, user` to `user`, this is
        // `admin`. If none is taken the text is empty, and for a new user it is undefined, so no
        // question is asked.
        const taken = user?.roles?.filter((role) => !values.roles.includes(role)).join(', ')
        // Returning `false` ends the save before anything has been sent.
        if (taken && !(await mayTake(user!._id, `${t('Remove')} ${taken}`))) return false
        sent = await saveUser(values, user, avatar.get())
        onChange?.()
      },
      onSaved: () => leave(sent),
    })
    // Nothing is handed to `leave`, which tells the card that there was no save.
    const cancel = () => {
      form.reset()
      leave()
    }
    // A function, so the view asks for the permission when it renders. Editing and creating need
    // different ones.
    return { user, form, avatar, cancel, isAllowed: () => hasPermission(user ? 'edit-other-user-info' : 'create-user') }
  },
  // The password part is left out without its own permission, and `valuesOf` and `saveUser` allow
  // for that. The two checkboxes at the end matter only to a new user.
  view: ({ user, form, avatar, cancel, isAllowed }) => (
    <Show when={isAllowed()} fallback={<p class="pn-empty">{t('You_are_not_authorized_to_view_this_page')}</p>}>
      <Form form={form} class="pn-user-edit">
        <PanelBody>
          <AvatarChooser
            username={user?.username ?? ''}
            value={avatar.get()}
            onChange={(choice) => avatar.set(choice)}
          />
          <TextField label={t('Name')} autocomplete="off" {...form.field('name')} />
          <TextField label={t('Username')} icon="at" autocomplete="off" verbatim {...form.field('username')} />
          <TextField
            label={t('Email')}
            icon="mail"
            inputmode="email"
            autocomplete="off"
            verbatim
            {...form.field('email')}
          />
          <SwitchField label={t('Verified')} {...form.field('verified')} />
          <TextField label={t('StatusMessage')} icon="edit" maxlength={120} {...form.field('statusText')} />
          <Show when={hasPermission('edit-other-user-password')}>
            <PasswordOptions form={form} />
          </Show>
          <RoleChooser {...form.field('roles')} />
          <Show when={!user}>
            <Checkbox label={t('Join_default_channels')} {...form.field('joinDefaultChannels')} />
            <Checkbox label={t('Send_welcome_email')} {...form.field('sendWelcomeEmail')} />
          </Show>
        </PanelBody>
        <PanelFooter>
          <button type="button" class="pn-button" onClick={cancel}>
            {t('Cancel')}
          </button>
          <SubmitButton form={form} />
        </PanelFooter>
      </Form>
    </Show>
  ),
})

/**
 * Makes the name `userEdit` and the type of its data known to those who include the form.
 */
declare module '../../platform/templates' {
  interface Templates {
    userEdit: typeof UserEdit
  }
}
