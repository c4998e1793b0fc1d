import { Match, Show, Switch } from 'solid-js'
import { callbacks } from '../foundation/hooks'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { Markup } from '../platform/markup'
import { afterFlush, autorun, nonreactive, ReactiveVar, session } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { oneAtATime } from '../platform/requests'
import { router } from '../platform/router'
import { Include, type Instance, type Slot, template, whenDrawn } from '../platform/templates'
import { handleError } from '../shell/errors'
import { Field, type Mistake, PasswordField, SubmitButton } from './controls'
import { requests, type State } from './loginRequests'
import { findMistakes } from './mistakes'

const productSite = 'https://parlonet.example'

const titles: Record<State, string> = {
  login: 'Sign_in_to_start_talking',
  register: 'Register',
  'forgot-password': 'Reset_password',
  'email-verification': 'Send_confirmation_email',
  'wait-activation': 'Registration_Succeeded',
  'wait-email-activation': 'Registration_Succeeded',
}

export const LoginForm = template('loginForm', {
  setup: (_data: object, instance: Instance) => {
    const state = new ReactiveVar<State>(session.get('loginDefaultState') || 'login')
    const validSecretURL = new ReactiveVar(false)
    const mistakes = new ReactiveVar<Record<string, Mistake>>({})

    const focus = (selector: string) =>
      afterFlush(() => instance.element?.querySelector<HTMLElement>(selector)?.focus())

    const { run: send, running: loading } = oneAtATime(async (form: HTMLFormElement) => {
      const fields = Object.fromEntries(new FormData(form)) as Record<string, string>
      const found = findMistakes(fields)
      mistakes.set(found)
      if (Object.keys(found).length > 0) return focus('.error')
      try {
        const next = await requests[state.get()]?.(fields)
        if (next) state.set(next)
      } catch (error) {
        handleError(error)
      }
    })

    const goTo = (next: State) => () => {
      mistakes.set({})
      state.set(next)
    }

    whenDrawn(() => session.delete('loginDefaultState'))
    autorun(() => {
      const now = state.get()
      nonreactive(() => callbacks.run('loginPageStateChange', now))
      focus('input, .back-to-login')
    })

    const hash = router.param('hash')
    // An invitation opens the registration as well, whatever this answers; the server looks at the hash again then.
    if (hash)
      realtime
        .call('checkRegistrationSecretURL', hash)
        .catch(console.warn)
        .then(() => validSecretURL.set(true))

    return {
      state: () => state.get(),
      loading,
      title: () => t(titles[state.get()]),
      /** Whether there is anything to fill in and send. */
      asks: () => (state.get() === 'login' ? settings.get('Accounts_ShowFormLogin') : state.get() in requests),
      btnLoginSave: () => t(state.get() === 'login' ? 'Login' : titles[state.get()]),
      registrationAllowed: () => settings.get('Accounts_RegistrationForm') === 'Public' || validSecretURL.get(),
      mistake: (name: string) => mistakes.get()[name],
      submit: (event: SubmitEvent & { currentTarget: HTMLFormElement }) => {
        event.preventDefault()
        send(event.currentTarget)
      },
      register: goTo('register'),
      backToLogin: goTo('login'),
      forgotPassword: goTo('forgot-password'),
    }
  },

  view: (form) => (
    <>
      <form id="login-card" class="pn-card" novalidate onSubmit={form.submit}>
        <Markup as="h1" html={form.title()} />
        <Show when={form.state() in requests}>
          <Include name="loginServices" />
        </Show>
        <Switch fallback={<EmailField mistake={form.mistake('email')} />}>
          <Match when={form.state() === 'login'}>
            <Show when={form.asks()}>
              <Field
                name="emailOrUsername"
                label={t('Email_or_username')}
                placeholder={settings.get('Accounts_EmailOrUsernamePlaceholder')}
                autocomplete="username"
                inputmode="email"
                mistake={form.mistake('emailOrUsername')}
              />
              <PasswordField
                name="pass"
                label={t('Password')}
                placeholder={settings.get('Accounts_PasswordPlaceholder')}
                autocomplete="current-password"
                mistake={form.mistake('pass')}
              />
            </Show>
          </Match>
          <Match when={form.state() === 'register'}>
            <Field
              name="name"
              label={t(settings.get('Accounts_RequireNameForSignUp') ? 'Name' : 'Name_optional')}
              autocomplete="name"
              mistake={form.mistake('name')}
            />
            <EmailField mistake={form.mistake('email')} />
            <Include name="customFieldsForm" data={{ hideFromForm: true, mistake: form.mistake }} />
            <PasswordField
              name="pass"
              label={t('Password')}
              placeholder={settings.get('Accounts_PasswordPlaceholder')}
              autocomplete="new-password"
              mistake={form.mistake('pass')}
            />
            <Show when={settings.get('Accounts_RequirePasswordConfirmation')}>
              <PasswordField
                name="confirm-pass"
                label={t('Confirm_password')}
                placeholder={settings.get('Accounts_ConfirmPasswordPlaceholder')}
                autocomplete="new-password"
                mistake={form.mistake('confirm-pass')}
              />
            </Show>
            <Show when={settings.get('Accounts_ManuallyApproveNewUsers')}>
              <Field name="reason" label={t('Reason_To_Join')} mistake={form.mistake('reason')} />
            </Show>
          </Match>
          <Match when={form.state() === 'wait-activation'}>
            <p>{t('Wait_activation_warning')}</p>
            <p>{t('Please_wait_activation')}</p>
          </Match>
          <Match when={form.state() === 'wait-email-activation'}>
            <p>{t('We_have_sent_registration_email')}</p>
          </Match>
        </Switch>

        <Show when={form.asks()}>
          <SubmitButton class="login" text={form.btnLoginSave()} busy={form.loading()} />
        </Show>
        <Show
          when={form.state() === 'login'}
          fallback={
            <button type="button" class="back-to-login pn-button pn-button--link" onClick={form.backToLogin}>
              {t('Back_to_login')}
            </button>
          }
        >
          <Show when={form.asks() && settings.get('Accounts_PasswordReset')}>
            <button type="button" class="forgot-password pn-button" onClick={form.forgotPassword}>
              {t('Forgot_password')}
            </button>
          </Show>
          <Show
            when={form.registrationAllowed()}
            fallback={<Note html={settings.get('Accounts_RegistrationForm_LinkReplacementText')} />}
          >
            <button type="button" class="register pn-button pn-button--link" onClick={form.register}>
              {t('Register')}
            </button>
          </Show>
        </Show>
      </form>
      <Note html={settings.get('Layout_Login_Terms')} />
      <p class="sign-in__note">
        Powered by <a href={productSite}>Parlonet</a>
      </p>
    </>
  ),
})

const EmailField = (props: { mistake?: Mistake }) => (
  <Field name="email" label={t('Email')} autocomplete="email" inputmode="email" mistake={props.mistake} />
)

/** What the administrator wrote, if anything. */
const Note = (props: { html?: string }) => (
  <Show when={props.html}>
    <Markup class="sign-in__note" dir="auto" html={props.html} />
  </Show>
)

declare module '../platform/templates' {
  interface Templates {
    loginForm: typeof LoginForm
    loginServices: Slot
  }
}
