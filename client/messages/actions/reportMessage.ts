/*
 * Opens a dialog that asks why a message is being reported, and sends the answer to the server.
 * The dialog doesn't close on confirming, so after an empty answer or a failed call the user can
 * try again, and only a success leads to a short thank-you.
 */
import type { MessageRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { call } from '../../shell/call'
import { showSuccess } from '../../shell/overlays/confirmAction'
import { type Modal, modal } from '../../shell/overlays/modal'

/** Asks for a reason, and tells the administrators. */
export const reportMessage = ({ _id, msg }: MessageRecord) =>
  modal.open(
    {
      title: t('Report_this_message_question_mark'),
      text: msg,
      type: 'input',
      inputPlaceholder: t('Why_do_you_want_to_report_question_mark'),
      showCancelButton: true,
      confirmButtonText: t('Report_exclamation_mark'),
      confirmButtonColor: '#DD6B55',
      closeOnConfirm: false,
    },
    async function (this: Modal, reason: string) {
      // Spaces alone count as no reason, though a real one is sent untrimmed.
      if (!reason.trim()) return this.showInputError(t('You_need_to_write_something'))
      const thank = () =>
        showSuccess({ title: t('Report_sent'), text: t('Thank_you_exclamation_mark'), timer: 1000 }, this)
      // After a failure the dialog stays open with its text.
      await call('reportMessage', _id, reason).then(thank, () => {})
    },
  )
