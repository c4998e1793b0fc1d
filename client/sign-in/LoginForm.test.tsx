/*
 * Runs the login form in a real browser, with the settings and most answers supplied by the tests.
 * A test draws the form in some state, fills in its fields and submits with Enter, and then checks
 * what is shown, where the focus is and what was sent. The function that removes the form is
 * shared, so draw may be called once per test.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { clearSettings, setSettings } from '../../testing/given'
import type { Settings } from '../foundation/settings'
import { accounts } from '../platform/accounts'
import { session } from '../platform/reactivity'
import { RealtimeError, realtime } from '../platform/realtime'
import { drawAtEnd } from '../platform/templates'
import { toast } from '../shell/overlays/toasts'
import type { State } from './loginRequests'
import './LoginForm'

type Texts = Record<string, string>

/**
 * Replaced by draw. The empty function lets the cleanup run even if a test fails before it has
 * drawn anything.
 */
let erase = () => {}

/**
 * Settings and session come first, because the form picks its initial state while it is being set
 * up. The login fields need their setting, so it is on unless a test overrides it.
 */
const draw = (state: State, chosen: Partial<Settings> = {}) => {
  setSettings({ Accounts_ShowFormLogin: true, ...chosen })
  session.set('loginDefaultState', state)
  erase = drawAtEnd('loginForm')
}

/**
 * Looked up anew at each call, since another state of the form brings other inputs.
 */
const fields = () => [...document.querySelectorAll<HTMLInputElement>('#login-card input')]

const send = async (texts: Texts) => {
  // Every input is filled, also those that the test doesn't mention, so nothing is left over from
  // before. The focus ends up in the last one, where Enter submits the form.
  for (const field of fields()) await userEvent.fill(field, texts[field.name] ?? '')
  await userEvent.keyboard('{Enter}')
}

afterEach(() => {
  erase()
  clearSettings()
  vi.restoreAllMocks()
})

const noAddress = 'The email entered is invalid'
const noPassword = 'The password must not be empty'
/**
 * Enough for a valid registration under the default settings, so that in the rows below only the
 * added setting causes a mistake.
 */
const zoe = { email: 'zoe@x.example', pass: 'secret' }

test.each<[state: State, chosen: Record<string, unknown>, typed: Texts, mistakes: Texts]>([
  ['login', {}, {}, { emailOrUsername: noAddress, pass: noPassword }],
  ['login', {}, { emailOrUsername: 'zoe' }, { pass: noPassword }],
  ['forgot-password', {}, { email: 'zoe@x.123' }, { email: noAddress }],
  ['email-verification', {}, { email: 'zoe' }, { email: noAddress }],
  ['register', {}, {}, { email: noAddress, pass: noPassword }],
  ['register', { Accounts_RequireNameForSignUp: true }, zoe, { name: 'The name must not be empty' }],
  [
    'register',
    { Accounts_RequirePasswordConfirmation: true },
    { ...zoe, 'confirm-pass': 'Secret' },
    { 'confirm-pass': 'The passwords do not match' },
  ],
  ['register', { Accounts_ManuallyApproveNewUsers: true }, zoe, { reason: 'The reason to join must not be empty' }],
  [
    'register',
    { Accounts_CustomFields: '{"city": {"type": "text", "minLength": 3}, "team": {"type": "text", "required": true}}' },
    { ...zoe, city: 'Ul' },
    { city: 'At least 3 characters' },
  ],
])('in "%s" with %j, %j is refused', async (state, chosen, typed, mistakes) => {
  // The spy only watches and replaces nothing, as input with mistakes must not reach the server at
  // all.
  const call = vi.spyOn(realtime, 'call')
  draw(state, chosen)
  await send(typed)
  const [first] = Object.keys(mistakes)
  await expect.poll(() => document.activeElement?.getAttribute('name')).toBe(first)
  // The messages are found through aria-describedby, so the test also fails if a message is drawn
  // but not tied to its field.
  const errors = fields()
    .filter((field) => field.ariaInvalid === 'true')
    .map((field) => [field.name, document.getElementById(field.getAttribute('aria-describedby')!)?.textContent])
  expect(Object.fromEntries(errors)).toEqual(mistakes)
  expect(call).not.toHaveBeenCalled()
})

const wrong = 'User not found or incorrect password'

// The title tells which state the form is in afterwards. Three of the refusals leave it at the
// login, while "no-valid-email" leads to the form that sends a confirmation email.
test.each<[code: string | number, answer: string, title: string]>([
  [403, wrong, 'Sign in to start talking'],
  [
    'error-user-is-not-activated',
    'Before you can log in, an administrator must activate your account.',
    'Sign in to start talking',
  ],
  ['too-many-requests', 'Too many requests. Please wait a moment and try again.', 'Sign in to start talking'],
  ['no-valid-email', '', 'Send confirmation email'],
])('a login refused with %s is answered with "%s"', async (code, answer, title) => {
  const errors = vi.spyOn(toast, 'error')
  vi.spyOn(accounts.loginFunctions, 'loginWithPassword').mockRejectedValue(new RealtimeError(code))
  draw('login')
  await send({ emailOrUsername: ' zoe ', pass: ' secret ' })
  await expect.element(page.getByRole('heading', { name: title })).toBeVisible()
  // The spaces around the username are dropped, but those of the password belong to it and have to
  // arrive unchanged.
  expect(accounts.loginFunctions.loginWithPassword).toHaveBeenCalledWith('zoe', ' secret ')
  // Compares all messages, so a second one fails the test too. A row without an answer expects
  // none.
  expect(errors.mock.calls.map(([text]) => text)).toEqual(answer ? [answer] : [])
})

test.each<State>(['forgot-password', 'email-verification'])(
  'in "%s" a failure is shown, and the input is kept',
  async (state) => {
    const errors = vi.spyOn(toast, 'error')
    let refuse = (_error: Error) => {}
    // The promise stays open until the test calls refuse, which leaves time to look at the form
    // while it waits.
    const call = vi.spyOn(realtime, 'call').mockReturnValue(new Promise((_, reject) => (refuse = reject)))
    draw(state)
    await send({ email: 'zoe@x.example' })
    await expect.element(page.getByRole('button', { name: 'Please wait...' })).toBeDisabled()
    // A second Enter during the request must not send it again.
    await userEvent.keyboard('{Enter}')
    expect(call).toHaveBeenCalledTimes(1)
    refuse(new RealtimeError('error-email-send-failed'))
    await vi.waitFor(() => expect(errors).toHaveBeenCalledTimes(1))
    await expect.element(page.getByLabelText('Email')).toHaveValue('zoe@x.example')
  },
)

test('nobody waits for the answer to "Forgot your password?", or is taken back by it', async () => {
  let answer = () => {}
  // This request stays unanswered while the test goes back, tries to log in and opens the
  // registration.
  vi.spyOn(realtime, 'call').mockReturnValue(new Promise<never>((resolve) => (answer = resolve as () => void)))
  const logIn = vi.spyOn(accounts.loginFunctions, 'loginWithPassword').mockRejectedValue(new RealtimeError(403))
  draw('forgot-password', { Accounts_RegistrationForm: 'Public' })
  await send({ email: 'zoe@x.example' })
  await page.getByRole('button', { name: 'Back to login' }).click()
  await send({ emailOrUsername: 'zoe', pass: 'secret' })
  // The login was sent although the first request is still open, so the form wasn't blocked by it.
  expect(logIn).toHaveBeenCalledOnce()
  await page.getByRole('button', { name: 'Register a new account' }).click()
  await userEvent.fill(page.getByLabelText('Email'), 'zoe@x.example')
  // Only now does the first request succeed, two changes of state after it was sent.
  answer()
  // Gives a late answer time to do its harm. Without the pause, the check below could pass before
  // a change of state had emptied the field.
  await new Promise((resolve) => setTimeout(resolve, 50))
  await expect.element(page.getByLabelText('Email')).toHaveValue('zoe@x.example')
})
