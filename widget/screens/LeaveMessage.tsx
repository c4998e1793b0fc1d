import { Show } from 'solid-js'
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
import { Page } from '../frame/Page'
import { hostCallback } from '../host/bridge'
import { t } from '../languages/translate'
import { api, failureText, refusalOf } from '../server/api'
import { showAlert, showError } from '../state/alerts'
import { state, whileLoading } from '../state/store'

const hasForm = () => state.config.settings.displayOfflineForm
const departments = () => sortedByName(state.config.departments.filter((department) => department.showOnOfflineForm))

const mainText = () =>
  hasForm()
    ? state.config.messages.offlineMessage || t('We are not online right now. Please, leave a message.')
    : state.config.messages.offlineUnavailableMessage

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
    showError(() => refusalOf(failure).message || failureText(failure)(), 0)
  }
}

export default function LeaveMessage() {
  const name = createField()
  const email = createField()
  const department = createField()
  const message = createField()

  const isValid = () => name.value() !== '' && isEmail(email.value()) && message.value() !== ''

  const submit = async () => {
    const isSent = await send({
      name: name.value(),
      email: email.value(),
      ...(departments().length > 0 && { department: department.value() }),
      message: message.value(),
    })
    // A second click would send it again.
    if (isSent) message.set('')
  }

  return (
    <Page>
      <p dir="auto">{mainText()}</p>
      <Show when={hasForm()}>
        <Form valid={isValid()} submitText={t('Send')} onSubmit={submit}>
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
