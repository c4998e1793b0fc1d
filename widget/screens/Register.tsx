import { createEffect, createMemo, onCleanup, Show } from 'solid-js'
import { createField, DepartmentField, EmailField, Form, isEmail, NameField, sortedByName } from '../controls/Form'
import { Page } from '../frame/Page'
import { hostCallback } from '../host/bridge'
import type { Guest } from '../host/protocol'
import { t } from '../languages/translate'
import { isRefusal } from '../server/api'
import { grantVisitor, loadConfig } from '../server/config'
import { showFailure } from '../state/alerts'
import { setState, state, whileLoading } from '../state/store'
import { toldGuest } from '../state/visitor'

const hasName = () => state.config.settings.nameFieldRegistrationForm
const hasEmail = () => state.config.settings.emailFieldRegistrationForm
const departments = () => sortedByName(state.config.departments.filter((department) => department.showOnRegistration))

/** The host page's choice if it is on offer, or else the only one there is. */
const departmentDefault = () => {
  const offered = departments()
  return (offered.length === 1 ? offered[0] : offered.find(({ _id }) => _id === toldGuest().department))?._id
}

/** Holds the host page's value at first and whenever that changes, and otherwise what the visitor has entered. */
const createGuestField = (guestValue: () => string | undefined) => {
  const given = createMemo(() => guestValue() ?? '')
  const field = createField()
  createEffect(() => field.set(given()))
  return { ...field, isChanged: () => field.value() !== given() }
}

export default function Register() {
  const name = createGuestField(() => state.iframe.guest.name)
  const email = createGuestField(() => state.iframe.guest.email)
  const department = createGuestField(departmentDefault)
  createEffect(() => setState({ filling: [name, email, department].some((field) => field.isChanged()) }))
  onCleanup(() => setState({ filling: false }))

  const isValid = () => (!hasName() || name.value() !== '') && (!hasEmail() || isEmail(email.value()))

  const isOffered = (id?: string) => departments().some(({ _id }) => _id === id)
  // What was chosen may have gone since.
  createEffect(() => isOffered(department.value()) || department.set(departmentDefault() ?? ''))

  /** The router leaves the screen as soon as the configuration brings the registered visitor. */
  const register = async () => {
    const id = department.value() || departments()[0]?._id
    const isChosen = department.isChanged() || id === toldGuest().department
    setState({ defaultDepartment: isChosen ? undefined : id })
    const fields: Guest = {
      ...(hasName() && { name: name.value() }),
      ...(hasEmail() && { email: email.value() }),
      ...(id && { department: id }),
    }
    try {
      await grantVisitor(fields, toldGuest())
    } catch (failure) {
      if (!isRefusal(failure)) throw failure
      // The department may have been deleted since. Who has not chosen it need not know.
      await loadConfig()
      if (isChosen || isOffered(id)) throw failure
      return register()
    }
    hostCallback('pre-chat-form-submit', fields)
    await loadConfig()
  }

  return (
    <Page>
      <p dir="auto">
        {state.config.messages.registrationFormMessage || t('Please, tell us some information to start the chat')}
      </p>
      <Form valid={isValid()} submitText={t('Start chat')} onSubmit={() => whileLoading(register).catch(showFailure)}>
        <Show when={hasName()}>
          <NameField field={name} />
        </Show>
        <Show when={hasEmail()}>
          <EmailField field={email} />
        </Show>
        <Show when={departments().length > 0}>
          <DepartmentField field={department} departments={departments()} />
        </Show>
      </Form>
    </Page>
  )
}
