/*
 * Shows the way in for whoever isn't logged in: on the web a link to the platform, elsewhere a
 * form for its email address and password. The form's values go through signIn, which trades them
 * for a token, logs in with it and then lets the router draw the next page. A user whose password
 * must be changed gets that page instead of either.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { ReactiveVar } from '../../platform/reactivity'
import { type RealtimeError, realtime } from '../../platform/realtime'
import { router } from '../../platform/router'
import { Include, template } from '../../platform/templates'
import { drawPage } from '../../shell/document/page'
import { PasswordField } from '../../shell/forms/PasswordField'
import { TextField } from '../../shell/forms/TextField'
import { gate } from '../../shell/gate'
import { returnAfterLogin } from '../../shell/login/logOut'
import { toast } from '../../shell/overlays/toasts'
import { config } from '../config'
import { isWeb } from '../device'
import { redirect } from '../navigation'
import { PageLoader } from '../PageLoader'
import { Card, LogoPage } from './Card'

/**
 * Texts by the server's error code. An error with another code, or with none, is told with the
 * text "500".
 */
const refusals: Record<string, string> = { 400: 'Field_required', 401: 'User_not_found_or_incorrect_password' }

const signIn = async (email: string, password: string) => {
  // Both fields are checked before the return, so that leaving both empty is told in two messages.
  if (!email) toast.error(t('Invalid_email'))
  if (!password) toast.error(t('Invalid_pass'))
  if (!email || !password) return
  // The loader takes the place of the form during the requests. The routing at the end replaces it
  // again, after a refusal as well as after a login.
  drawPage(PageLoader.templateName)
  try {
    const { token } = await realtime.apply('loginToCVP', [email, password], { repeatable: true })
    await accounts.loginWithToken(token)
  } catch (error) {
    // The error stops here instead of being thrown on, because the routing below has to run in
    // either case, or the loader would stay.
    console.error(error)
    toast.error(t(refusals[(error as RealtimeError).error] ?? '500'))
  }
  // The index works out where a user begins, such as their default room. After a refusal it finds
  // no login, and leads back to the form.
  if (router.name() === 'home') redirect('index')
  // Whoever has followed a link stays there.
  else router.repeat()
}

/** A browser signs in at the platform, which leads back here. */
const PlatformLink = template('vyloLoginFormWeb', {
  // The return address is encoded, so that its own special characters stay within the one query
  // value. The link targets the top window, so it also leaves a frame.
  view: () => (
    <a
      class="pn-button pn-button--primary"
      href={`${config.CVP_HOME_URL}?goto=${encodeURIComponent(config.CVP_VYLO_URL)}`}
      target="_top"
      onClick={returnAfterLogin}
    >
      {t('Login')}
    </a>
  ),
})

/** The shells and the widget can't leave for the platform, so they ask for its password. */
const PasswordForm = template('vyloLoginFormMobile', {
  setup: () => {
    const email = new ReactiveVar('')
    const password = new ReactiveVar('')
    // Trimming comes before the check in signIn, so a field with nothing but spaces is told as an
    // empty one.
    return { email, password, signIn: () => signIn(email.get().trim(), password.get().trim()) }
  },
  // The browser's own submit is cancelled, since it would load the page anew; the login goes by
  // the click on the button.
  view: (form) => (
    <form id="login-card" onSubmit={(event) => event.preventDefault()}>
      <TextField
        verbatim
        autofocus
        name="email"
        type="email"
        label={t('Email')}
        autocomplete="username"
        value={form.email.get()}
        onChange={(text) => form.email.set(text)}
      />
      <PasswordField
        name="pass"
        label={t('Password')}
        autocomplete="current-password"
        value={form.password.get()}
        onChange={(text) => form.password.set(text)}
      />
      <button type="button" class="pn-button pn-button--primary login" onClick={form.signIn}>
        {t('Login')}
      </button>
    </form>
  ),
})

/** A user who must change the password is logged in already: signing in again would only lead back here. */
const PasswordChange = () => (
  <LogoPage>
    <Include name="resetPassword" />
  </LogoPage>
)

const SignIn = template('vyloLoginForm', {
  // The gate is asked first: with "password" neither the link nor the form is drawn, whatever the
  // device.
  view: () => (
    <Show when={gate() !== 'password'} fallback={<PasswordChange />}>
      <Card heading={t('TO_USE_VYLO_CONNECT_TO_CVP')}>{isWeb ? <PlatformLink /> : <PasswordForm />}</Card>
    </Show>
  ),
})

/**
 * Makes the name of the sign-in template known to the type checker wherever templates are included
 * by name.
 */
declare module '../../platform/templates' {
  interface Templates {
    vyloLoginForm: typeof SignIn
  }
}
