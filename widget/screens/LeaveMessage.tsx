/*
 * Takes a message while no agent is there to chat. The form sends its fields through the API, and
 * the outcome appears as an alert. Meanwhile the configuration is loaded again and again, so that
 * the widget learns when agents are back. The message lives in the draft shared with the chat,
 * while name, email and department belong to this screen.
 */
import { createEffect, on, onCleanup, Show } from 'solid-js'
import {
  createField,
  DepartmentField,
  EmailField,
  Form,
  isEmail,
  MessageField,
  NameField,
  sortedByName,
} from '../controls/Form'
import { draft, setDraft } from '../conversation/sending'
import { Page } from '../frame/Page'
import { hostCallback } from '../host/bridge'
import { isClosed } from '../host/popout'
import { t } from '../languages/translate'
import { api, failureText, refusalOf } from '../server/api'
import { loadConfig } from '../server/config'
import { showAlert, showError } from '../state/alerts'
import { goBack } from '../state/router'
import { setState, state, whileLoading } from '../state/store'

const lookInterval = 60_000

/** While the form is in view: nothing else tells the widget that an agent is back, and the router leads to the chat. */
const lookForAgents = () =>
  createEffect(
    on([isClosed, () => state.visible], ([closed, visible]) => {
      // Only these two values restart the effect, not what `loadConfig` reads. Each restart first
      // clears the old timer, so there is never more than one, and none while the widget is closed
      // or hidden.
      if (closed || !visible) return
      // A failed look is ignored, as the next one follows a minute later.
      const look = () => loadConfig().catch(() => {})
      look()
      const timer = setInterval(look, lookInterval)
      onCleanup(() => clearInterval(timer))
    }),
  )

const hasForm = () => state.config.settings.displayOfflineForm
const departments = () => sortedByName(state.config.departments.filter((department) => department.showOnOfflineForm))

/**
 * Without the form there is no default text: only what is configured for that case shows.
 */
const mainText = () =>
  hasForm()
    ? state.config.messages.offlineMessage || t('We are not online right now. Please, leave a message.')
    : state.config.messages.offlineUnavailableMessage

/**
 * Gives true once the server has taken the message, and undefined after a failure, which it has
 * then already shown. The host page is told only of a success.
 */
const send = async (fields: object) => {
  try {
    const reply = await whileLoading(() => api.sendOfflineMessage(fields))
    showAlert({
      text: () => state.config.messages.offlineSuccessMessage || reply || t('OK'),
      tone: 'success',
      timeout: 5000,
    })
    hostCallback('offline-form-submit', fields)
    return true
  } catch (failure) {
    // The server's own words come first; if the refusal carries none, the general text for the
    // failure stands in.
    showError(() => refusalOf(failure).message || failureText(failure)(), 0)
  }
}

export default function LeaveMessage() {
  const name = createField()
  const email = createField()
  const department = createField()
  /** What was written for a chat that nobody could take. The next page has it too. */
  const message = { value: draft, set: setDraft }
  lookForAgents()

  // Leaving the screen by any way, such as cancelling, ends the filling; otherwise the state would
  // go on saying that a form is being written.
  onCleanup(() => setState({ filling: false }))

  // A department isn't required. It is sent only if the form offers any to choose from.
  const isValid = () => name.value() !== '' && isEmail(email.value()) && message.value() !== ''

  const submit = async () => {
    const isSent = await send({
      name: name.value(),
      email: email.value(),
      ...(departments().length > 0 && { department: department.value() }),
      message: message.value(),
    })
    // A second click would send it again.
    if (!isSent) return
    // Reached only after a success, so a failed message stays in the form to be sent again. The
    // emptied message also makes the form invalid, while name and email stay for another one.
    message.set('')
    setState({ filling: false })
  }

  return (
    <Page>
      <p dir="auto">{mainText()}</p>
      <Show when={hasForm()}>
        <Form
          valid={isValid()}
          submitText={t('Send')}
          onInput={() => setState({ filling: true })}
          onSubmit={submit}
          onCancel={state.config.online ? goBack : undefined}
        >
          <NameField field={name} />
          <EmailField field={email} />
          <Show when={departments().length > 0}>
            <DepartmentField field={department} departments={departments()} />
          </Show>
          <MessageField field={message} />
        </Form>
      </Show>
    </Page>
  )
}
