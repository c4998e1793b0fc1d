import { t } from '../foundation/language/texts'
import { confirmDeletion } from '../shell/overlays/confirmDeletion'

/** Asks before `remove`, which reports its own failure, and then says briefly that it is done. */
export const confirmRemoval = (
  name: string | undefined,
  remove: () => Promise<unknown>,
  done: string,
  doneTitle = t('Removed'),
) =>
  confirmDeletion({
    name: `${t('Remove')}: ${name ?? ''}`,
    remove,
    done,
    question: { confirmButtonText: t('Yes') },
    doneTitle,
    timer: 1000,
  })
