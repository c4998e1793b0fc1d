/*
 * Draws the account page where a user changes the encryption password or resets the key. Typed
 * text lives in a form that starts empty; saving hands the password to `e2e` and empties the form
 * again. The reset takes a separate path: it asks for confirmation, then calls the server. Without
 * the E2E setting the page shows only a notice.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { Markup } from '../../platform/markup'
import { oneAtATime } from '../../platform/requests'
import { template } from '../../platform/templates'
import { call } from '../../shell/call'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { FormSection } from '../../shell/forms/FormSection'
import { PasswordField } from '../../shell/forms/PasswordField'
import { SaveButton } from '../../shell/forms/SubmitButton'
import { confirm } from '../../shell/overlays/confirm'
import { toast } from '../../shell/overlays/toasts'
import { Page, PageContent } from '../../shell/pages/Page'
import { e2e } from './e2e'

const AccountEncryption = template('accountEncryption', {
  setup: () => {
    const form = createForm({
      id: 'encryption',
      // There is no stored password to show, so the form always loads empty.
      load: () => ({ password: '', confirmation: '' }),
      async save({ password }): Promise<boolean> {
        // Checked here too, not only by the button. Two equal entries of three spaces satisfy
        // `canSave`, but are blank after trimming and change nothing.
        if (!canSave() || !password.trim()) return false
        // If this throws, the lines below are skipped: the typed password stays and no success is
        // reported.
        await e2e.changePassword(password)
        // The user may have typed on during the wait. Only the password that was just saved is
        // cleared, not a newer one.
        if (form.values().password === password) form.reset()
        toast.success(t('Encryption_key_saved_successfully'))
        // The fields are to be empty again, not to count as stored.
        return false
      },
    })
    // Reads the form, so it comes after it; `save` can still use it, because it runs later.
    const canSave = () => form.values().password !== '' && form.values().password === form.values().confirmation
    return {
      form,
      canSave,
      // The confirmation field is hidden while the password is empty. Its text goes too, or it
      // would reappear already filled at the next letter typed.
      typePassword(password: string) {
        form.set('password', password)
        if (!password) form.set('confirmation', '')
      },
      reset: oneAtATime(async () => {
        const question = { text: t('E2E_Reset_Key_Explanation'), html: true, confirmButtonText: t('Reset_E2E_Key') }
        if (!(await confirm(question))) return
        // A failed call counts as false, so the success message appears only after a truthy
        // answer.
        if (await call('e2e.resetOwnE2EKey').catch(() => false)) toast.success(t('User_e2e_key_was_reset'))
      }),
    }
  },
  // The password field is disabled until `e2e` is ready, but the reset button is not, so a user
  // whose keys aren't ready can still reset them.
  view: ({ form, canSave, typePassword, reset }) => (
    <Page title={t('Encryption')} actions={<SaveButton form={form} text={t('Save_changes')} disabled={!canSave()} />}>
      <PageContent>
        <Show when={settings.get('E2E_Enable')} fallback={<p class="pn-empty">{t('Admin_disabled_encryption')}</p>}>
          <Form form={form} autocomplete="off">
            <FormSection title={t('E2E_Encryption_Password_Change')}>
              <Markup html={t('E2E_Encryption_Password_Explanation')} />
              <PasswordField
                name="encryptionKey"
                label={t('New_encryption_password')}
                placeholder={t('New_Password_Placeholder')}
                description={e2e.isReady() ? undefined : t('EncryptionKey_Change_Disabled')}
                autocomplete="new-password"
                disabled={!e2e.isReady()}
                value={form.values().password}
                onChange={typePassword}
              />
              <Show when={form.values().password}>
                <PasswordField
                  {...form.field('confirmation')}
                  name="confirmation-encryptionKey"
                  label={t('Confirm_new_encryption_password')}
                  placeholder={t('Confirm_New_Password_Placeholder')}
                  autocomplete="new-password"
                />
              </Show>
            </FormSection>
            <FormSection title={t('Reset_E2E_Key')}>
              <Markup html={t('E2E_Reset_Key_Explanation')} />
              <div>
                <button
                  type="button"
                  class="pn-button"
                  name="reset-e2e-key"
                  aria-disabled={reset.running()}
                  onClick={reset.run}
                >
                  {t('Reset_E2E_Key')}
                </button>
              </div>
            </FormSection>
          </Form>
        </Show>
      </PageContent>
    </Page>
  ),
})

/**
 * Makes the template's name and type known to the template module. The name must match the one it
 * is registered under.
 */
declare module '../../platform/templates' {
  interface Templates {
    accountEncryption: typeof AccountEncryption
  }
}
