import { t } from '../../../foundation/language/texts'
import { settings } from '../../../foundation/settings'
import { escapeHTML } from '../../../platform/markup'
import { session } from '../../../platform/reactivity'
import { realtime } from '../../../platform/realtime'
import { router } from '../../../platform/router'
import { handleError } from '../../../shell/errors'
import { confirm } from '../../../shell/overlays/confirm'
import { modal } from '../../../shell/overlays/modal'

const close = async (rid: string, comment: string) => {
  try {
    await realtime.call('livechat:closeRoom', rid, comment)
  } catch (error) {
    return void handleError(error)
  }
  modal.open({
    type: 'success',
    title: t('Chat_closed'),
    text: t('Chat_closed_successfully'),
    timer: 1000,
    showConfirmButton: false,
  })
}

/** Asks for a comment first, where the server wants one. */
export const closeChat = async (rid: string) => {
  if (!settings.get('Livechat_request_comment_when_closing_conversation')) return close(rid, t('Chat_closed_by_agent'))
  modal.open(
    {
      type: 'input',
      title: t('Closing_chat'),
      inputPlaceholder: t('Please_add_a_comment'),
      showCancelButton: true,
      closeOnConfirm: false,
    },
    (comment: string) =>
      comment.trim()
        ? close(rid, comment)
        : modal.showInputError(escapeHTML(t('Please_add_a_comment_to_close_the_room'))),
  )
}

export const returnToQueue = async (rid: string) => {
  if (!(await confirm({ title: t('Would_you_like_to_return_the_inquiry') }))) return
  try {
    await realtime.call('livechat:returnAsInquiry', rid)
  } catch (error) {
    return void handleError(error)
  }
  session.set('openedRoom', undefined)
  router.go('home')
}
