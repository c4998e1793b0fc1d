import { ownUser } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { confirm } from '../../shell/overlays/confirm'
import { isConfidential } from '../confidential'
import { fileUpload } from './fileUpload'
import type { Outgoing, Sent } from './slashCommand'

/** Offers to send an overlong text as a file. Returns "unsent" if the user declines, so that the text is restored. */
export const processTooLongMessage = async (
  message: Outgoing,
  quotes: string,
  isEdit: boolean,
): Promise<Sent | 'unsent'> => {
  const mayConvert = settings.get('FileUpload_Enabled') && settings.get('Message_AllowConvertLongMessagesToAttachment')
  // Files are not encrypted, so this would leak the text.
  if (!mayConvert || isEdit || isConfidential(message.rid)) throw new Error('Message_too_long')
  const isWanted = await confirm({
    title: t('Message_too_long'),
    text: t('Message_too_long_as_an_attachment_question'),
    cancelButtonText: t('No'),
    confirmButtonColor: undefined,
  })
  if (!isWanted) return 'unsent'
  const { rid, tmid, msg } = message
  const file = new File([msg], `${ownUser()?.username} - ${new Date()}.txt`, {
    type: 'text/plain',
  })
  const [posting] = await fileUpload({ file }, { rid, tmid, msg: quotes })
  if (!posting) return 'unsent'
  // There is no other copy of the text, so it is also restored if the upload fails or is cancelled.
  return { answer: posting.then((isPosted) => isPosted || Promise.reject(new Error('Message_too_long'))) }
}
