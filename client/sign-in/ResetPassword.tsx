import { ownUser, Users } from '../foundation/data/collections'
import { callbacks } from '../foundation/hooks'
import { t } from '../foundation/language/texts'
import { accounts } from '../platform/accounts'
import { ReactiveVar } from '../platform/reactivity'
import type { RealtimeError } from '../platform/realtime'
import { oneAtATime } from '../platform/requests'
import { router } from '../platform/router'
import { type Instance, template, whenDrawn } from '../platform/templates'
import { call } from '../shell/call'
import { modal } from '../shell/overlays/modal'
import { toast } from '../shell/overlays/toasts'
import { type Mistake, PasswordField, SubmitButton } from './controls'

/** For who was told to choose a new password: the main layout shows this until they have. */
const change = async (userId: string, password: string) => {
  if (await call('setUserPassword', password)) Users.update(userId, { $set: { requirePasswordChange: false } })
  else toast.error(t('Error'))
}

/** For who has the token from a letter. */
const reset = async (token: string, password: string) => {
  let next = 'home'
  try {
    await accounts.resetPassword(token, password)
  } catch (error) {
    const { error: code, reason } = error as RealtimeError
    if (code !== 'totp-required')
      return modal.open({ type: 'error', title: t('Error_changing_password'), text: reason })
    // The password has changed; with it they sign in, and with a code.
    next = 'login'
  }
  toast.success(t('Password_changed_successfully'))
  callbacks.run('userPasswordReset')
  router.go(next)
}

export const ResetPassword = template('resetPassword', {
  setup: (_data: object, instance: Instance) => {
    const password = new ReactiveVar('')
    const mistake = new ReactiveVar<Mistake | undefined>(undefined)

    const { run: save, running: loading } = oneAtATime(async (text: string) => {
      if (!text.trim()) return mistake.set(['Invalid_pass'])
      const userId = accounts.userId()
      const token = router.param('token')
      if (userId && !token) await change(userId, text).catch(console.error)
      else await reset(token ?? '', text)
    })

    whenDrawn(() => instance.element?.querySelector<HTMLElement>('#newPassword')?.focus())

    return {
      /** Who must change it, unless they follow a letter. */
      explanation: () => {
        const { requirePasswordChange, requirePasswordChangeReason } = ownUser() ?? {}
        if (!requirePasswordChange) return 'Please_enter_your_new_password_below'
        return requirePasswordChangeReason || 'You_need_to_change_your_password'
      },
      username: () => ownUser()?.username,
      password: () => password.get(),
      mistake: () => mistake.get(),
      loading,
      type: (event: { currentTarget: HTMLInputElement }) => {
        mistake.set(undefined)
        password.set(event.currentTarget.value)
      },
      submit: (event: SubmitEvent) => {
        event.preventDefault()
        save(password.get())
      },
    }
  },

  view: (form) => (
    <form id="login-card" class="pn-card" onSubmit={form.submit}>
      <h1>{t('Reset_password')}</h1>
      <p>{t(form.explanation())}</p>
      {/* Tells password managers whose password this is. */}
      <input type="text" name="username" autocomplete="username" value={form.username() ?? ''} hidden />
      <PasswordField
        name="newPassword"
        label={t('Type_your_new_password')}
        autocomplete="new-password"
        value={form.password()}
        onInput={form.type}
        mistake={form.mistake()}
      />
      <SubmitButton class="login" text={t('Reset')} busy={form.loading()} disabled={!form.password()} />
    </form>
  ),
})

declare module '../platform/templates' {
  interface Templates {
    resetPassword: typeof ResetPassword
  }
}
