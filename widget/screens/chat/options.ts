import type { IconName } from '../../controls/Icon'
import { endChat, leaveRoom } from '../../conversation/endChat'
import { type LiveText, t } from '../../languages/translate'
import { api } from '../../server/api'
import { loadConfig } from '../../server/config'
import { showError } from '../../state/alerts'
import { ModalManager } from '../../state/dialogs'
import { route } from '../../state/router'
import { state, whileLoading } from '../../state/store'
import { nextVisitor } from '../../state/visitor'

export interface Option {
  text: LiveText
  icon: IconName
  danger?: boolean
  isOffered: () => unknown
  run: () => void
}

const finishChat = async () => {
  const rid = state.room?._id
  if (!rid || !(await ModalManager.confirm(() => t('Are you sure you want to finish this chat?')))) return
  await whileLoading(async () => {
    try {
      await api.closeChat(rid)
    } catch {
      // The agent may have been quicker.
      await loadConfig().catch(() => {})
      if (state.room?._id === rid) showError(() => t('Error closing chat.'), 0)
    }
  })
  await endChat(rid)
}

const removeUserData = async () => {
  if (!(await ModalManager.confirm(() => t('Are you sure you want to remove all of your personal data?')))) return
  await whileLoading(async () => {
    await api.deleteVisitor().then(
      () => nextVisitor(),
      () => showError(() => t('Error removing user data.'), 0),
    )
    await leaveRoom()
  })
  route('/chat-finished')
}

const options: Option[] = [
  {
    text: () => t('Change department'),
    icon: 'change',
    isOffered: () =>
      state.config.settings.allowSwitchingDepartments &&
      state.config.departments.filter((department) => department.showOnRegistration).length > 1,
    run: () => route('/switch-department'),
  },
  {
    text: () => t('Forget/Remove my data'),
    icon: 'remove',
    isOffered: () => state.config.settings.forceAcceptDataProcessingConsent,
    run: removeUserData,
  },
  { text: () => t('Finish this chat'), icon: 'finish', danger: true, isOffered: () => state.room, run: finishChat },
]

export const offeredOptions = () => options.filter((option) => option.isOffered())
