/*
 * Moves the visitor to another department. With a room open, its chat is transferred; without one,
 * the visitor is registered with the chosen department. Both ways start from one confirmation in
 * switchTo, run under whileLoading and hand what they throw to showFailure. After a success they
 * load the configuration again, tell the visitor and leave the screen.
 */
import { createField, DepartmentField, Form } from '../controls/Form'
import { Page } from '../frame/Page'
import { t } from '../languages/translate'
import { api, isRefusal } from '../server/api'
import { grantVisitor, loadConfig } from '../server/config'
import { showAlert, showFailure } from '../state/alerts'
import { ModalManager } from '../state/dialogs'
import { goBack, path } from '../state/router'
import { setState, state, whileLoading } from '../state/store'
import { toldGuest } from '../state/visitor'

const switched = () => t('Department switched')

/**
 * Reads the state at each call, so a department that the chat has just been moved to drops out of
 * the list.
 */
const departments = () =>
  state.config.departments.filter(({ _id, showOnRegistration }) => showOnRegistration && _id !== state.department)

/** The switch has worked even if this fails; the next connection loads the configuration again. */
const refresh = () => loadConfig().catch(() => {})

/** The chat may have ended meanwhile, and led elsewhere. */
const leave = () => path() === '/switch-department' && goBack()

const registerAgain = async (department: string) => {
  // What the host page has told goes along only while state.user is empty.
  await grantVisitor({ department }, state.user ? {} : toldGuest())
  await refresh()
  showAlert({ text: switched, tone: 'success' })
  leave()
}

const transfer = async (rid: string, department: string) => {
  // A refusal becomes `success: false`. Without an answer, the room's department decides after a
  // refresh.
  const { success } = await api.transferChat(rid, department).catch(async (failure) => {
    if (isRefusal(failure)) return { success: false }
    // Perhaps only the answer was lost.
    await refresh()
    // If the room is not where it was asked to go, the failure stands and goes to switchTo.
    if (state.room?.departmentId !== department) throw failure
    return { success: true }
  })
  // The chat may have ended during the request, and then there is nothing left to report.
  if (!state.room) return
  if (!success) return showAlert({ text: () => t('No available agents to transfer'), tone: 'warning' })
  // Set here as well, because refresh() may fail without a word.
  setState({ department })
  await refresh()
  await ModalManager.alert(switched)
  leave()
}

const switchTo = async (department: string) => {
  if (!(await ModalManager.confirm(() => t('Are you sure you want to switch the department?')))) return
  await whileLoading(() => (state.room ? transfer(state.room._id, department) : registerAgain(department))).catch(
    showFailure,
  )
}

export default function SwitchDepartment() {
  const department = createField()
  // An agent may have forwarded the chat since.
  refresh()
  return (
    <Page>
      <p>{t('Choose a department')}</p>
      <Form
        valid={department.value() !== ''}
        submitText={t('Start chat')}
        onSubmit={() => switchTo(department.value())}
        onCancel={goBack}
      >
        <DepartmentField
          field={department}
          departments={departments()}
          label={t('Departments')}
          placeholder={t('Choose a department...')}
        />
      </Form>
    </Page>
  )
}
