import { Show } from 'solid-js'
import { ownUser, Users } from '../foundation/data/collections'
import { callbacks } from '../foundation/hooks'
import { t } from '../foundation/language/texts'
import { accounts } from '../platform/accounts'
import { isPassing, type RealtimeError } from '../platform/realtime'
import { type RouteName, router } from '../platform/router'
import { template } from '../platform/templates'
import { call } from '../shell/call'
import { createForm } from '../shell/forms/createForm'
import { Form } from '../shell/forms/Form'
import { PasswordField } from '../shell/forms/PasswordField'
import { SubmitButton } from '../shell/forms/SubmitButton'
import { askToLogOut } from '../shell/login/logOut'
import { modal } from '../shell/overlays/modal'
import { toast } from '../shell/overlays/toasts'

/** For a user who must choose a new password. The main layout shows this screen until they do. */
const change = async (userId: string, password: string) => {
  if (await call('setUserPassword', password)) Users.update(userId, { $set: { requirePasswordChange: false } })
  else toast.error(t('Error'))
}

/** For a user with the token from a reset email. */
const reset = async (token: string, password: string) => {
  let next: RouteName = 'home'
  try {
    await accounts.resetPassword(token, password)
  } catch (error) {
    // It may have been changed all the same.
    if (isPassing(error)) throw error
    const { error: code, reason } = error as RealtimeError
    if (code !== 'totp-required')
      return modal.open({ type: 'error', title: t('Error_changing_password'), text: reason })
    // The password was changed, but the user must still sign in with a two-factor code.
    next = 'login'
  }
  toast.success(t('Password_changed_successfully'))
  callbacks.run('userPasswordReset')
  router.go(next)
}

const ResetPassword = template('resetPassword', {
  setup: () => {
    const form = createForm({
      id: 'login-card',
      load: () => ({ newPassword: '' }),
      validate: ({ newPassword }) => ({ newPassword: !newPassword.trim() && t('Invalid_pass') }),
      save: ({ newPassword }) => {
        const userId = accounts.userId()
        const token = router.param('token')
        return userId && !token ? change(userId, newPassword) : reset(token ?? '', newPassword)
      },
    })

    return {
      form,
      /** The translation key of the text above the form: the reason for a forced change, or a plain prompt. */
      explanation: () => {
        const { requirePasswordChange, requirePasswordChangeReason } = ownUser() ?? {}
        if (!requirePasswordChange) return 'Please_enter_your_new_password_below'
        return requirePasswordChangeReason || 'You_need_to_change_your_password'
      },
      /** The token may be another user's. */
      username: () => (router.param('token') ? undefined : ownUser()?.username),
    }
  },

  view: ({ form, explanation, username }) => (
    <Form form={form} class="pn-card">
      <h1>{t('Reset_password')}</h1>
      <p>{t(explanation())}</p>
      {/* Tells password managers whose password this is. */}
      <input type="text" name="username" autocomplete="username" value={username() ?? ''} hidden />
      <PasswordField
        label={t('Type_your_new_password')}
        autocomplete="new-password"
        autofocus
        {...form.field('newPassword')}
      />
      <SubmitButton form={form} class="login" text={t('Reset')} disabled={!form.values().newPassword} />
      <Show when={username()}>
        <button type="button" class="pn-button pn-button--link" onClick={askToLogOut}>
          {t('Logout')}
        </button>
      </Show>
    </Form>
  ),
})

declare module '../platform/templates' {
  interface Templates {
    resetPassword: typeof ResetPassword
  }
}
