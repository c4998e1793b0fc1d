import { Show } from 'solid-js'
import { callbacks } from '../foundation/hooks'
import { t } from '../foundation/language/texts'
import { accounts, isPassing } from '../platform/accounts'
import { escapeHTML } from '../platform/markup'
import { afterFlush, ReactiveVar } from '../platform/reactivity'
import { type RealtimeError, realtime } from '../platform/realtime'
import { oneAtATime } from '../platform/requests'
import { type Instance, template } from '../platform/templates'
import { handleError } from '../shell/errors'
import { Field, type Mistake, SubmitButton } from './controls'
import { Backdrop, LoginHeader } from './LoginLayout'

/** For who came in through another service, and has no username yet. */
export const ChooseUsername = template('username', {
  setup: (_data: object, instance: Instance) => {
    const ready = new ReactiveVar(false)
    const suggestion = new ReactiveVar('')
    const mistake = new ReactiveVar<Mistake | undefined>(undefined)

    const focus = () => afterFlush(() => instance.element?.querySelector('input')?.focus())

    const refuse = (...reason: Mistake) => {
      mistake.set(reason)
      focus()
    }

    const { run: choose, running: loading } = oneAtATime(async (form: HTMLFormElement) => {
      const name = String(new FormData(form).get('username')).trim()
      mistake.set(undefined)
      if (!name) return refuse('Username_cant_be_empty')
      try {
        await realtime.call('setUsername', name)
      } catch (error) {
        const field = escapeHTML(name)
        if (isPassing(error)) handleError(error)
        else if ((error as RealtimeError).error === 'username-invalid') refuse('Username_invalid', field)
        else refuse('error-field-unavailable', { field })
      }
      callbacks.run('usernameSet')
    })

    realtime
      .call('getUsernameSuggestion')
      .then((name) => suggestion.set(name), console.warn)
      .then(() => {
        ready.set(true)
        focus()
      })

    return {
      ready: () => ready.get(),
      suggestion: () => suggestion.get(),
      mistake: () => mistake.get(),
      loading,
      submit: (event: SubmitEvent & { currentTarget: HTMLFormElement }) => {
        event.preventDefault()
        choose(event.currentTarget)
      },
      logout: () => accounts.logout(),
    }
  },

  view: (choice) => (
    <Backdrop>
      <LoginHeader />
      <form id="login-card" class="pn-card" onSubmit={choice.submit} onReset={choice.logout}>
        <h1>{t('Username_title')}</h1>
        <p>{t('Username_description')}</p>
        <Show when={choice.ready()} fallback={<p role="status">{t('Loading_suggestion')}</p>}>
          <Field
            name="username"
            label={t('Username')}
            value={choice.suggestion()}
            autocomplete="username"
            mistake={choice.mistake()}
          />
          <SubmitButton class="login" text={t('Use_this_username')} busy={choice.loading()} />
        </Show>
        <button type="reset" class="pn-button pn-button--link">
          {t('Logout')}
        </button>
      </form>
    </Backdrop>
  ),
})

declare module '../platform/templates' {
  interface Templates {
    username: typeof ChooseUsername
  }
}
