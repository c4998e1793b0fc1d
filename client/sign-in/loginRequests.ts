/*
 * Sends what was entered in the sign-in form to the server and decides which form state comes
 * next. The handler is looked up in `requests` by the current state; failures it does not deal
 * with itself are thrown to its caller. Registering goes straight on to a password login, and both
 * ways of logging in end in `leave`.
 */
import { callbacks } from '../foundation/hooks'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { accounts } from '../platform/accounts'
import { session } from '../platform/reactivity'
import { isPassing, type RealtimeError, realtime } from '../platform/realtime'
import { router } from '../platform/router'
import { handleError } from '../shell/errors'
import { toast } from '../shell/overlays/toasts'

/**
 * The two waiting states have no entry in `requests`, since there is nothing to send from them.
 */
export type State =
  'login' | 'register' | 'forgot-password' | 'email-verification' | 'wait-activation' | 'wait-email-activation'

type Fields = Record<string, string>

/**
 * Message keys by error code. Codes not listed here get the general text about an unknown user or
 * wrong password.
 */
const refusals: Record<string, string> = {
  'error-user-is-not-activated': 'Wait_activation_warning',
  'error-app-user-is-not-allowed-to-login': 'App_user_not_allowed_to_login',
}

/** An anonymous reader who opened this form leaves it after logging in. */
const leave = () => {
  if (accounts.userId()) session.set('forceLogin', false)
}

const login = async ({ emailOrUsername, pass }: Fields): Promise<State | undefined> => {
  // Crowd wins if both it and LDAP are enabled. The result completes the name of the login
  // function, such as `loginWithLDAP`.
  const way = settings.get('CROWD_Enable') ? 'Crowd' : settings.get('LDAP_Enable') ? 'LDAP' : 'Password'
  try {
    // Only the name is trimmed. Spaces may belong to the password, so it is sent as typed.
    await accounts.loginFunctions[`loginWith${way}`](emailOrUsername.trim(), pass)
    leave()
  } catch (error) {
    // Must come before the toast, or such an error would be reported as a wrong password.
    if (isPassing(error)) throw error
    const code = (error as RealtimeError).error
    if (code === 'no-valid-email') return 'email-verification'
    toast.error(t(refusals[code] ?? 'User_not_found_or_incorrect_password'))
  }
}

const register = async (fields: Fields): Promise<State | undefined> => {
  try {
    await realtime.call('registerUser', { ...fields, secretURL: router.param('hash') })
  } catch (error) {
    // Compares the exact wording of the reason, so this string has to stay equal to the server's.
    // Any other failure goes to the caller.
    if ((error as RealtimeError).reason !== 'Email already exists.') throw error
    toast.error(t('Email_already_exists'))
    return
  }
  // Runs as soon as the account exists, and so even if the login below fails.
  callbacks.run('userRegistered')
  try {
    await accounts.loginWithPassword(fields.email.trim(), fields.pass)
    leave()
  } catch (error) {
    // These two codes mean that the registration worked but the account cannot be used yet, so
    // each leads to its waiting screen instead of an error.
    const code = (error as RealtimeError).error
    if (code === 'error-invalid-email') return 'wait-email-activation'
    if (code === 'error-user-is-not-activated') return 'wait-activation'
    handleError(error)
    // The account now exists, so registering again would fail.
    return 'login'
  }
}

/**
 * Builds the handler for a form that only asks for an email. If the call fails, the hook and the
 * message are skipped and the form stays where it is, because the error is thrown.
 */
const requestEmail =
  (
    method: 'sendForgotPasswordEmail' | 'sendConfirmationEmail',
    hook: 'userForgotPasswordEmailRequested' | 'userConfirmationEmailRequested',
    answer: string,
  ) =>
  async ({ email }: Fields): Promise<State> => {
    await realtime.call(method, email.trim())
    callbacks.run(hook)
    toast.success(t(answer))
    return 'login'
  }

/** The request for each form state. Each returns the next state, or undefined to stay. */
export const requests: Partial<Record<State, (fields: Fields) => Promise<State | undefined>>> = {
  login,
  register,
  'forgot-password': requestEmail(
    'sendForgotPasswordEmail',
    'userForgotPasswordEmailRequested',
    'If_this_email_is_registered',
  ),
  'email-verification': requestEmail(
    'sendConfirmationEmail',
    'userConfirmationEmailRequested',
    'We_have_sent_registration_email',
  ),
}
