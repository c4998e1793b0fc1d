/*
 * Carries out the two ways in which an agent ends his part in a chat: closing it, and returning it
 * to the queue. Both ask first where needed, then call the server, and show a refusal through
 * handleError without touching the screen further.
 */
import { t } from '../../../foundation/language/texts'
import { settings } from '../../../foundation/settings'
import { escapeHTML } from '../../../platform/markup'
import { session, until } from '../../../platform/reactivity'
import { realtime } from '../../../platform/realtime'
import { router } from '../../../platform/router'
import { handleError } from '../../../shell/errors'
import { goHome } from '../../../shell/layoutSwitch'
import { confirm } from '../../../shell/overlays/confirm'
import { showSuccess } from '../../../shell/overlays/confirmAction'
import { type Modal, modal } from '../../../shell/overlays/modal'
import { roomState } from '../roomType'

const close = async (rid: string, comment: string, question?: Modal) => {
  try {
    await realtime.call('livechat:closeRoom', rid, comment)
  } catch (error) {
    // Leaves before the success message, so a comment dialog that is open is not replaced and the
    // comment can be sent again.
    return void handleError(error)
  }
  showSuccess({ title: t('Chat_closed'), text: t('Chat_closed_successfully'), timer: 1000 }, question)
}

/** Asks for a comment first, where the server wants one. */
export const closeChat = async (rid: string) => {
  if (!settings.get('Livechat_request_comment_when_closing_conversation')) return close(rid, t('Chat_closed_by_agent'))
  const question = modal.open(
    {
      type: 'input',
      title: t('Closing_chat'),
      inputPlaceholder: t('Please_add_a_comment'),
      showCancelButton: true,
      closeOnConfirm: false,
    },
    function (this: Modal, comment: string) {
      // Blank input such as two spaces trims to nothing and keeps the dialog open. Otherwise the
      // comment is sent as typed, untrimmed.
      if (comment.trim()) return close(rid, comment, this)
      this.showInputError(escapeHTML(t('Please_add_a_comment_to_close_the_room')))
    },
  )
  // Somebody else may close the chat first, or only the answer be lost.
  until(() => !roomState(rid)?.open && !question.running()).then(() => question.close())
}

export const returnToQueue = async (rid: string) => {
  if (!(await confirm({ title: t('Would_you_like_to_return_the_inquiry') }))) return
  // Taken after the question but before the call, so that moving to another room during the call
  // is noticed below.
  const stays = router.stays()
  try {
    await realtime.call('livechat:returnAsInquiry', rid)
  } catch (error) {
    return void handleError(error)
  }
  // Another room may have been opened meanwhile, and its entry must stay.
  if (session.equals('openedRoom', rid)) session.set('openedRoom', undefined)
  if (stays()) goHome()
}
