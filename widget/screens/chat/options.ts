/*
 * Decides which actions the options menu offers, and carries them out. Each option has its own
 * condition, which offeredOptions asks at every call, so the menu follows the state. Finishing the
 * chat and removing the data ask for confirmation first; if their request fails, the configuration
 * tells whether it was done all the same.
 */
import type { IconName } from '../../controls/Icon'
import { endChat, showEnd, showEndFailure } from '../../conversation/endChat'
import { type LiveText, t } from '../../languages/translate'
import { api } from '../../server/api'
import { loadConfig } from '../../server/config'
import type { ConfigAnswer } from '../../server/records'
import { ModalManager } from '../../state/dialogs'
import { route } from '../../state/router'
import { state, whileLoading } from '../../state/store'
import { nextVisitor } from '../../state/visitor'

export interface Option {
  text: LiveText
  icon: IconName
  danger?: boolean
  /**
   * Anything truthy will do, so a setting or the room can be returned as it is.
   */
  isOffered: () => unknown
  run: () => void
}

/** Whether it was done. If it failed, the agent may have been quicker, or only the answer been lost. */
const succeeds = (request: Promise<unknown>, isDone: (now: ConfigAnswer) => boolean) =>
  whileLoading(() =>
    request.then(
      () => true,
      () => api.config().then(isDone, () => false),
    ),
  )

const finishChat = async () => {
  // Kept from before the question, so that the chat which gets closed is the one that was open
  // when it was asked.
  const rid = state.room?._id
  if (!rid || !(await ModalManager.confirm(() => t('Are you sure you want to finish this chat?')))) return
  // No room, or another one, means that this chat is over.
  const isClosed = await succeeds(api.closeChat(rid), ({ room }) => room?._id !== rid)
  if (isClosed) await endChat(rid, true)
  else showEndFailure(() => t('Error closing chat.'))
}

const removeUserData = async () => {
  if (!(await ModalManager.confirm(() => t('Are you sure you want to remove all of your personal data?')))) return
  if (!(await succeeds(api.deleteVisitor(), ({ guest }) => !guest))) {
    return showEndFailure(() => t('Error removing user data.'))
  }
  // Comes only after the deletion, so a failed attempt leaves the visitor as they were.
  nextVisitor()
  // The data is already gone, so a failure here must not keep the end from being shown.
  await whileLoading(loadConfig).catch(() => {})
  showEnd()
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
