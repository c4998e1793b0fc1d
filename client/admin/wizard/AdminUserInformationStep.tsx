/*
 * Asks for the name, username, email and password of the first administrator and creates the
 * account. A submit checks the values, registers the user, logs in and sets the username, in that
 * order, because the username is set for the user who is logged in. Values and errors are two
 * reactive records keyed by field name, from which the fields are drawn.
 */
import { Field, Icon, InputBox } from '@parlonet/quenra'
import { createUniqueId, For, Show } from 'solid-js'
import { isValidName } from '../../foundation/chat/namePattern'
import { callbacks } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { ReactiveVar, session } from '../../platform/reactivity'
import { type RealtimeError, realtime } from '../../platform/realtime'
import { toast } from '../../shell/overlays/toasts'
import { Step, type StepProps } from './Step'

/**
 * Drives both the form and the type below it: `as const` keeps the names as literals, so
 * Administrator has exactly these four keys.
 */
const fields = [
  { name: 'name', type: 'text', icon: 'user', label: 'Name', placeholder: 'Type_your_name', autocomplete: 'name' },
  {
    name: 'username',
    type: 'text',
    icon: 'at',
    label: 'Username',
    placeholder: 'Type_your_username',
    autocomplete: 'username',
  },
  {
    name: 'email',
    type: 'email',
    icon: 'mail',
    label: 'Organization_Email',
    placeholder: 'Type_your_email',
    autocomplete: 'email',
  },
  {
    name: 'pass',
    type: 'password',
    icon: 'key',
    label: 'Password',
    placeholder: 'Type_your_password',
    autocomplete: 'new-password',
  },
] as const

type Administrator = Record<(typeof fields)[number]['name'], string>

/**
 * Holds an entry just for a field that fails, since spreading false adds nothing; an empty object
 * therefore means that all is well. "ann@host" is refused here because the pattern wants a dot and
 * letters at the end.
 */
const findErrors = ({ username, email }: Administrator): Partial<Administrator> => ({
  ...(!isValidName(username) && { username: t('Invalid_username') }),
  ...(!/^[\w.%+-]+@[a-z\d.-]+\.[a-z]+$/i.test(email) && { email: t('Invalid_email') }),
})

const signIn = async ({ email, pass, username }: Administrator) => {
  try {
    await accounts.loginWithPassword(email, pass)
  } catch (error) {
    // With this code the server wants the address confirmed first.
    if ((error as RealtimeError).error !== 'error-invalid-email') throw error
    // Resolves although nobody is logged in, so the username is not set, and the caller takes the
    // step as done.
    return void toast.success(t('We_have_sent_registration_email'))
  }
  session.set('forceLogin', false)
  await realtime.call('setUsername', username)
  callbacks.run('usernameSet')
}

/**
 * A failed registration is followed by a login attempt. If that fails as well, the user id decides
 * which error is reported: without one the login itself was turned down, and the first refusal
 * says more; with one the login worked and a later step failed, such as setting the username, so
 * that error counts.
 */
const register = async (administrator: Administrator) => {
  try {
    await realtime.call('registerUser', administrator)
  } catch (refusal) {
    // The account is there already if only the answer was lost.
    return signIn(administrator).catch((error) => Promise.reject(accounts.userId() ? error : refusal))
  }
  callbacks.run('userRegistered')
  await signIn(administrator)
}

/** Creates the first administrator. Their login moves the wizard on. */
export const AdminUserInformationStep = (props: StepProps) => {
  const id = createUniqueId()
  const values = new ReactiveVar<Administrator>({ name: '', username: '', email: '', pass: '' })
  const errors = new ReactiveVar<Partial<Administrator>>({})
  const submit = async () => {
    // Replaces the whole record, so the message of a corrected field goes away at the next submit
    // and not while typing.
    errors.set(findErrors(values.get()))
    if (Object.keys(errors.get()).length === 0) await register(values.get())
  }
  return (
    <Step {...props} isContinueEnabled={Object.values(values.get()).every(Boolean)} onSubmit={submit}>
      <For each={fields}>
        {({ name, type, icon, label, placeholder, autocomplete }) => (
          <Field>
            <Field.Label htmlFor={`${id}-${name}`} required>
              {t(label)}
            </Field.Label>
            <Field.Row>
              <InputBox
                id={`${id}-${name}`}
                name={name}
                type={type}
                addon={<Icon name={icon} size="20" />}
                placeholder={t(placeholder)}
                autoComplete={autocomplete}
                autocapitalize={name === 'name' ? 'words' : 'none'}
                value={values.get()[name]}
                error={errors.get()[name]}
                onChange={(event) => values.set({ ...values.get(), [name]: event.currentTarget.value })}
              />
            </Field.Row>
            <Show when={errors.get()[name]}>{(error) => <Field.Error role="alert">{error()}</Field.Error>}</Show>
          </Field>
        )}
      </For>
    </Step>
  )
}
