/*
 * Builds the page on which users edit their profile and registers it as a template. The state and
 * rules of the form come from createProfile, and setup adds what depends on the server's settings
 * and the user's record, such as which fields are locked. The text fields and the password are
 * saved together with the button in the header, which stays disabled until canSave() allows it.
 * Resending the verification mail, logging out other sessions and deleting the account are
 * separate actions that don't wait for a save.
 */
import { Show } from 'solid-js'
import { ownUser } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { oneAtATime } from '../../platform/requests'
import { Include, template } from '../../platform/templates'
import { Form } from '../../shell/forms/Form'
import { FormSection } from '../../shell/forms/FormSection'
import { PasswordField } from '../../shell/forms/PasswordField'
import { SubmitButton } from '../../shell/forms/SubmitButton'
import { TextField } from '../../shell/forms/TextField'
import { Icon } from '../../shell/look/Icon'
import { Page, PageContent } from '../../shell/pages/Page'
import { deleteAccount, logOutOthers, resendVerification } from './accountActions'
import { createProfile } from './createProfile'
import { type FieldName, fields, filterUsername, maxStatusLength, withoutSpace } from './fields'
import { ProfilePicture } from './ProfilePicture'
import './profile.css'

/**
 * A field is open only if its own setting is exactly true, so an undefined setting locks it. The
 * username has a second condition: with LDAP_Enable on it is locked even when its own setting
 * allows the change.
 */
const mayChange = (name: FieldName) =>
  settings.get(fields[name].setting) === true && !(name === 'username' && settings.get('LDAP_Enable') === true)

const ProfilePage = template('accountProfile', {
  setup: () => {
    const profile = createProfile()
    return {
      ...profile,
      // The form's binding is spread first, and the keys after it add the page's own view of the
      // field. For a username locked by LDAP this gives disabled as true and the refusal text as
      // the description, while an open field has no description. Fields spread this object, so it
      // has to be called again on each read to follow the settings.
      field: (name: FieldName) => ({
        ...profile.form.field(name),
        error: profile.mistakeIn(name),
        disabled: !mayChange(name),
        description: mayChange(name) ? undefined : t(fields[name].refusal),
      }),
      // As with the other fields, only exactly true opens the password. Otherwise the confirmation
      // can't appear either.
      mayChangePassword: () => settings.get('Accounts_AllowPasswordChange') === true,
      // Only the first address counts. A user without a record or without addresses is treated as
      // unverified, which shows the button for resending.
      isVerified: () => ownUser()?.emails?.[0]?.verified === true,
      resend: oneAtATime(resendVerification),
      logOutOthers: oneAtATime(logOutOthers),
    }
  },

  // For the username, onChange and error must come after the spread, because they replace those of
  // the general binding: setUsername takes the input, and a taken name is reported before any
  // other mistake. The confirmation field exists only while a new password has been typed and may
  // be changed, so emptying the password removes it. The button for deleting the account needs
  // just a truthy setting, unlike the strict tests for the fields. The custom fields are a
  // separate template, and they reach the profile through the customField function in their data.
  view: (page) => (
    <Page
      title={t('Profile')}
      actions={<SubmitButton form={page.form} text={t('Save_changes')} disabled={!page.canSave()} />}
    >
      <PageContent>
        <Form form={page.form} autocomplete="off">
          <FormSection title={t('Profile_details')}>
            <ProfilePicture value={page.avatar()} onChange={page.chooseAvatar} />
            <TextField
              label={t('StatusMessage')}
              placeholder={t('StatusMessage_Placeholder')}
              icon="edit"
              maxlength={maxStatusLength}
              {...page.field('statusText')}
            />
            <div class="profile__pair">
              <TextField label={t('Name')} placeholder={t('Name_Placeholder')} {...page.field('realname')} />
              <TextField
                label={t('Username')}
                placeholder={t('Username_Placeholder')}
                icon="at"
                verbatim
                filter={filterUsername}
                {...page.field('username')}
                onChange={page.setUsername}
                error={page.isUsernameTaken() ? t('Username_already_exist') : page.mistakeIn('username')}
              />
            </div>
            <TextField
              label={t('Email')}
              placeholder={t('Email_Placeholder')}
              icon={page.isVerified() ? 'checkmark-circled' : 'circle-cross'}
              inputmode="email"
              verbatim
              filter={withoutSpace}
              {...page.field('email')}
            />
            <Show when={!page.isVerified()}>
              <button
                type="button"
                class="pn-button pn-button--small"
                aria-disabled={page.resend.running()}
                onClick={() => page.resend.run()}
              >
                {t('Resend_verification_email')}
                {page.resend.running() && ' ...'}
              </button>
            </Show>
            <div class="profile__pair">
              <PasswordField
                name="password"
                label={t('New_password')}
                placeholder={t('New_Password_Placeholder')}
                autocomplete="new-password"
                disabled={!page.mayChangePassword()}
                description={page.mayChangePassword() ? undefined : t('Password_Change_Disabled')}
                value={page.password()}
                onChange={page.setPassword}
              />
              <Show when={page.mayChangePassword() && page.password()}>
                <PasswordField
                  name="confirmation-password"
                  label={t('Confirm_new_password')}
                  placeholder={t('Confirm_New_Password_Placeholder')}
                  autocomplete="new-password"
                  error={page.isMismatch() ? t('Invalid_confirm_pass') : undefined}
                  value={page.confirmation.get()}
                  onChange={(text) => page.confirmation.set(text)}
                />
              </Show>
            </div>
            <Include name="customFieldsForm" data={{ new: true, field: page.customField }} />
          </FormSection>
          <div class="pn-button-group profile__actions">
            <button
              type="button"
              class="pn-button"
              aria-disabled={page.logOutOthers.running()}
              onClick={() => page.logOutOthers.run()}
            >
              {t('Logout_Others')}
            </button>
            <Show when={settings.get('Accounts_AllowDeleteOwnAccount')}>
              <button type="button" class="pn-button pn-button--danger" onClick={deleteAccount}>
                <Icon name="trash" />
                {t('Delete_my_account')}
              </button>
            </Show>
          </div>
        </Form>
      </PageContent>
    </Page>
  ),
})

declare module '../../platform/templates' {
  // Adds the page to the shared interface by declaration merging. The key has to stay the same as
  // the name passed to template() above.
  interface Templates {
    accountProfile: typeof ProfilePage
  }
}
