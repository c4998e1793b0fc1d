/*
 * Draws the sign-in card and leads it through its states, from logging in, registering and asking
 * for an email to the notices after a registration. One reactive state decides on the title, the
 * fields and the request. Submitting runs the request of the current state, whose answer may name
 * the next one; buttons change the state directly. Either way, the same reaction resets the form
 * and moves the focus. The first state can be preset through the session and is used up by drawing
 * the card.
 */
import { Match, Show, Switch } from 'solid-js'
import { callbacks } from '../foundation/hooks'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { LoginServices } from '../foundation/users/loginServices'
import { Markup } from '../platform/markup'
import { afterFlush, autorun, nonreactive, ReactiveVar, session, until } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { router } from '../platform/router'
import { Include, type Instance, type Slot, template, whenDrawn } from '../platform/templates'
import { handleError } from '../shell/errors'
import { createForm } from '../shell/forms/createForm'
import type { Binding } from '../shell/forms/Field'
import { Form } from '../shell/forms/Form'
import { PasswordField } from '../shell/forms/PasswordField'
import { SubmitButton } from '../shell/forms/SubmitButton'
import { TextField } from '../shell/forms/TextField'
import { customFieldValues } from './customFields'
import { requests, type State } from './loginRequests'
import { findMistakes } from './mistakes'

// @texts error-*

const productSite = 'https://parlonet.example'

/**
 * Typed by State, so a new state without a title doesn't compile. The values are text keys, and
 * except at the login they also label the submit button.
 */
const titles: Record<State, string> = {
  login: 'Sign_in_to_start_talking',
  register: 'Register',
  'forgot-password': 'Reset_password',
  'email-verification': 'Send_confirmation_email',
  'wait-activation': 'Registration_Succeeded',
  'wait-email-activation': 'Registration_Succeeded',
}

/** The fields that the form shows in a state, with their initial values. Only these are validated and sent. */
const fieldsOf = (state: State): Record<string, string> => {
  if (state === 'login') return { emailOrUsername: '', pass: '' }
  if (state !== 'register') return { email: '' }
  // The keys follow the order of the fields on the card. The view checks the same two settings to
  // draw the confirmation and the reason, so both places have to change together. The name is part
  // of the form even when it is optional.
  return {
    name: '',
    email: '',
    ...customFieldValues({ hideFromForm: true }),
    pass: '',
    ...(settings.get('Accounts_RequirePasswordConfirmation') ? { 'confirm-pass': '' } : {}),
    ...(settings.get('Accounts_ManuallyApproveNewUsers') ? { reason: '' } : {}),
  }
}

const LoginForm = template('loginForm', {
  setup: (_data: object, instance: Instance) => {
    const state = new ReactiveVar<State>(session.get('loginDefaultState') || 'login')
    // Becomes true only after a link with a hash has been looked up, and matters only when
    // registration is limited to such links.
    const validSecretURL = new ReactiveVar(false)

    const form = createForm({
      id: 'login-card',
      // Reads the current state, so a reset after a change of state loads the fields of the new
      // one.
      load: () => fieldsOf(state.get()),
      validate: findMistakes,
      save: async (fields) => {
        // Remembered because the buttons can change the state while the request is under way.
        const asked = state.get()
        const answer = requests[asked]!(fields)
        // Whoever goes on to another state can use it before the answer.
        const next = await Promise.race([answer, until(() => state.get() !== asked)])
        // If the answer comes first and names a state, the card goes there. If the user has left
        // first, the answer no longer moves the card, and only its failure is still reported. For
        // example, after "forgot-password" and a click on "Back to login", the card stays at the
        // login whatever the server says.
        if (next) state.set(next)
        else if (state.get() !== asked) answer.catch(handleError)
        // Nothing here is stored: the next state starts with empty fields.
        return false
      },
    })

    // Removed after use, so that a form drawn later starts at the login unless the key is set
    // again.
    whenDrawn(() => session.delete('loginDefaultState'))
    autorun(() => {
      const now = state.get()
      // Whatever the callbacks read must not become a dependency here. Otherwise a change to it
      // would run this again and wipe what the user has typed.
      nonreactive(() => callbacks.run('loginPageStateChange', now))
      form.reset()
      // The fields of the new state are in the document only after the flush. States without an
      // input give the focus to the button that leads back.
      afterFlush(() => instance.element?.querySelector<HTMLElement>('input, .back-to-login')?.focus())
    })

    // Present only when the route carries an invitation. Without it, nothing is asked of the
    // server.
    const hash = router.param('hash')
    // An invitation opens registration whatever this call returns; the server checks the hash again on submit.
    if (hash)
      realtime
        .call('checkRegistrationSecretURL', hash)
        .catch(console.warn)
        .then(() => validSecretURL.set(true))

    return {
      // The state and what follows from it are handed out as functions, so that the view keeps up
      // with each change.
      state: () => state.get(),
      form,
      title: () => t(titles[state.get()]),
      /** Whether there are fields to fill in. */
      asks: () => (state.get() === 'login' ? settings.get('Accounts_ShowFormLogin') : state.get() in requests),
      // At the login the heading is a whole sentence, so the button has a text of its own.
      btnLoginSave: () => t(state.get() === 'login' ? 'Login' : titles[state.get()]),
      registrationAllowed: () => {
        const access = settings.get('Accounts_RegistrationForm')
        // "Public" opens registration at once, and "Secret URL" only after the lookup above has
        // ended. Under any other value the view shows the administrator's replacement text in
        // place of the button.
        return access === 'Public' || (access === 'Secret URL' && validSecretURL.get())
      },
      register: () => state.set('register'),
      // Also the way out of a pending request: the race in save ends with the change of state,
      // which frees the form for the next one.
      backToLogin: () => state.set('login'),
      forgotPassword: () => state.set('forgot-password'),
    }
  },

  // The two states that ask only for an email have no Match of their own and get the fallback. The
  // login services are left out of states without a request, such as the notices. With the login
  // form switched off, the login state still lists the services but has no fields and no submit
  // button.
  view: (card) => (
    <>
      <Form form={card.form} class="pn-card">
        <Markup as="h1" html={card.title()} />
        <Show when={card.state() in requests && LoginServices.findOne({})}>
          <Include name="loginServices" />
        </Show>
        <Switch fallback={<EmailField {...card.form.field('email')} />}>
          <Match when={card.state() === 'login'}>
            <Show when={card.asks()}>
              <TextField
                verbatim
                label={t('Email_or_username')}
                placeholder={settings.get('Accounts_EmailOrUsernamePlaceholder')}
                autocomplete="username"
                inputmode="email"
                {...card.form.field('emailOrUsername')}
              />
              <PasswordField
                label={t('Password')}
                placeholder={settings.get('Accounts_PasswordPlaceholder')}
                autocomplete="current-password"
                {...card.form.field('pass')}
              />
            </Show>
          </Match>
          <Match when={card.state() === 'register'}>
            <TextField
              verbatim
              label={t(settings.get('Accounts_RequireNameForSignUp') ? 'Name' : 'Name_optional')}
              autocomplete="name"
              {...card.form.field('name')}
            />
            <EmailField {...card.form.field('email')} />
            <Include name="customFieldsForm" data={{ hideFromForm: true, field: card.form.field }} />
            <PasswordField
              label={t('Password')}
              placeholder={settings.get('Accounts_PasswordPlaceholder')}
              autocomplete="new-password"
              {...card.form.field('pass')}
            />
            <Show when={settings.get('Accounts_RequirePasswordConfirmation')}>
              <PasswordField
                label={t('Confirm_password')}
                placeholder={settings.get('Accounts_ConfirmPasswordPlaceholder')}
                autocomplete="new-password"
                {...card.form.field('confirm-pass')}
              />
            </Show>
            <Show when={settings.get('Accounts_ManuallyApproveNewUsers')}>
              <TextField verbatim label={t('Reason_To_Join')} {...card.form.field('reason')} />
            </Show>
          </Match>
          <Match when={card.state() === 'wait-activation'}>
            <p>{t('Wait_activation_warning')}</p>
            <p>{t('Please_wait_activation')}</p>
          </Match>
          <Match when={card.state() === 'wait-email-activation'}>
            <p>{t('We_have_sent_registration_email')}</p>
          </Match>
        </Switch>

        <Show when={card.asks()}>
          <SubmitButton class="login" text={card.btnLoginSave()} form={card.form} />
        </Show>
        <Show
          when={card.state() === 'login'}
          fallback={
            <button type="button" class="back-to-login pn-button pn-button--link" onClick={card.backToLogin}>
              {t('Back_to_login')}
            </button>
          }
        >
          <Show when={card.asks() && settings.get('Accounts_PasswordReset')}>
            <button type="button" class="forgot-password pn-button" onClick={card.forgotPassword}>
              {t('Forgot_password')}
            </button>
          </Show>
          <Show
            when={card.registrationAllowed()}
            fallback={<Note html={settings.get('Accounts_RegistrationForm_LinkReplacementText')} />}
          >
            <button type="button" class="register pn-button pn-button--link" onClick={card.register}>
              {t('Register')}
            </button>
          </Show>
        </Show>
      </Form>
      <Note html={settings.get('Layout_Login_Terms')} />
      <p class="sign-in__note">
        Powered by <a href={productSite}>Parlonet</a>
      </p>
    </>
  ),
})

/**
 * Shared by the registration and the states that ask only for an email, so the field is described
 * to browsers in the same way in each. The binding comes last and would win over the attributes
 * before it.
 */
const EmailField = (props: Binding<string>) => (
  <TextField verbatim label={t('Email')} autocomplete="email" inputmode="email" {...props} />
)

/** A note from the administrator, if any. */
const Note = (props: { html?: string }) => (
  <Show when={props.html}>
    <Markup class="sign-in__note" dir="auto" html={props.html} />
  </Show>
)

declare module '../platform/templates' {
  interface Templates {
    loginForm: typeof LoginForm
    /**
     * Declared as a slot because the card includes this template by its name and doesn't import
     * it.
     */
    loginServices: Slot
  }
}
