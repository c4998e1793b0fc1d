import { t } from '../foundation/language/texts'
import { confirmDeletion } from '../shell/overlays/confirmDeletion'

/** Asks before `remove`, which reports its own failure, and then says briefly that it is done. */
export const confirmRemoval = (remove: () => Promise<unknown>, done: string, doneTitle = t('Removed')) =>
  confirmDeletion({ remove, done, question: { confirmButtonText: t('Yes') }, doneTitle, timer: 1000 })
