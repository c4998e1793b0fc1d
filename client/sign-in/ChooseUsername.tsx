/*
 * Draws the card on which a user chooses a username, starting from a suggestion by the server. The
 * form appears once the request for it has ended, even if it failed. The name is trimmed, checked
 * and sent, and a refusal by the server comes back as a mistake at the field.
 */
import { Show } from 'solid-js'
import { callbacks } from '../foundation/hooks'
import { t } from '../foundation/language/texts'
import { escapeHTML } from '../platform/markup'
import { isPassing, type RealtimeError, realtime } from '../platform/realtime'
import { template } from '../platform/templates'
import { createForm, FieldError } from '../shell/forms/createForm'
import { Form } from '../shell/forms/Form'
import { SubmitButton } from '../shell/forms/SubmitButton'
import { TextField } from '../shell/forms/TextField'
import { askToLogOut } from '../shell/login/logOut'
import { Backdrop, LoginHeader } from './LoginLayout'

const setUsername = async (name: string) => {
  try {
    await realtime.call('setUsername', name)
  } catch (error) {
    // An error that isPassing accepts is no verdict on the name, so it is passed on unchanged. Any
    // other is turned into a mistake at the username field.
    if (isPassing(error)) throw error
    // Escaped because the message is handed over as HTML, so a name like "<b>" is shown as typed.
    const field = escapeHTML(name)
    const invalid = (error as RealtimeError).error === 'username-invalid'
    throw new FieldError('username', {
      html: invalid ? t('Username_invalid', field) : t('error-field-unavailable', { field }),
    })
  } finally {
    callbacks.run('usernameSet')
  }
}

/** For users who signed in through another service and have no username yet. */
const ChooseUsername = template('username', {
  setup: () => {
    // Asked for once: what is sent must be the name that is shown. Without one the user can still choose.
    const suggestion = realtime
      .call('getUsernameSuggestion')
      .catch(console.warn)
      .then((username) => ({ username: username ?? '' }))
    return {
      form: createForm({
        load: () => suggestion,
        // A name of spaces alone is refused too. For any other name the result is false, which
        // stands for no mistake.
        validate: ({ username }) => ({ username: !username.trim() && t('Username_cant_be_empty') }),
        save: ({ username }) => setUsername(username.trim()),
      }),
      logout: askToLogOut,
    }
  },

  // Logging out stands outside the form, so it is available while the suggestion is still loading.
  view: ({ form, logout }) => (
    <Backdrop>
      <LoginHeader />
      <div id="login-card" class="pn-card">
        <h1>{t('Username_title')}</h1>
        <p>{t('Username_description')}</p>
        <Show when={form.loaded()} fallback={<p role="status">{t('Loading_suggestion')}</p>}>
          <Form form={form}>
            <TextField label={t('Username')} autocomplete="username" verbatim autofocus {...form.field('username')} />
            <SubmitButton form={form} class="login" text={t('Use_this_username')} />
          </Form>
        </Show>
        <button type="button" class="pn-button pn-button--link" onClick={logout}>
          {t('Logout')}
        </button>
      </div>
    </Backdrop>
  ),
})

declare module '../platform/templates' {
  interface Templates {
    username: typeof ChooseUsername
  }
}
