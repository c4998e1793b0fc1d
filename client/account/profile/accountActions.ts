/*
 * Carries out what a user can do to their own account beyond editing it: ask for another
 * verification letter, end the other sessions, and delete the account. Each action reports its
 * outcome in toasts, except that a failed deletion is explained inside the dialog that asked for
 * the proof.
 */
import { ownUser } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { isPassing, realtime } from '../../platform/realtime'
import { handleError } from '../../shell/errors'
import type { Modal } from '../../shell/overlays/modal'
import { closeToasts, toast } from '../../shell/overlays/toasts'
import { askForPassword, askForUsername, hasPassword } from './askToConfirm'

// @texts error-*

export const resendVerification = () =>
  realtime
    .call('sendConfirmationEmail', ownUser()?.emails?.[0]?.address ?? '')
    .then((sent) => sent && toast.success(t('Verification_email_sent')), handleError)

/**
 * The order matters: closing the toasts after the success message would remove that message too.
 * On a failure the toasts are closed as well, and then handleError gets the error.
 */
export const logOutOthers = () =>
  accounts
    .logoutOtherClients()
    .finally(closeToasts)
    .then(() => toast.success(t('Logged_out_of_other_clients_successfully')), handleError)

/**
 * Runs as the action of the dialog: true lets it close, false keeps it open for another try.
 */
const requestDeletion = async (proof: string, dialog: Modal) => {
  try {
    await realtime.call('deleteUserOwnAccount', proof)
    return true
  } catch (error) {
    closeToasts()
    // For a passing error the field shows the text that handleError returns; any other refusal is
    // put down to the proof.
    dialog.showInputError(isPassing(error) ? handleError(error, false)! : t('Your_password_is_wrong'))
    return false
  }
}

export const deleteAccount = () => {
  const question = {
    title: t('Are_you_sure_you_want_to_delete_your_account'),
    confirmButtonText: t('Delete'),
    confirmButtonColor: '#DD6B55',
    waitText: t('Please_wait_while_your_account_is_being_deleted'),
  }
  // The setting's value completes the key of the text, so each value it can take needs a text of
  // its own.
  const warning = t(`Delete_User_Warning_${settings.get('Message_ErasureType')}`)
  const ask = (request: string) => ({ ...question, text: `${warning}\n${request}` })
  // Without a password the username serves as proof, and the dialog compares it before
  // requestDeletion runs.
  if (hasPassword()) askForPassword(ask(t('If_you_are_sure_type_in_your_password')), requestDeletion)
  else askForUsername(ask(t('If_you_are_sure_type_in_your_username')), requestDeletion)
}
