import { t } from '../../foundation/language/texts'
import { type RouteName, router } from '../../platform/router'
import { confirmAction } from './confirmAction'
import type { ModalOptions } from './modal'

interface Deletion {
  /** What goes: a click may have met the wrong one. */
  name: string | undefined
  warning?: string
  /** The success message. */
  done: string
  /** How long the success message shows, in ms. */
  timer?: number
  /** Reports its own failure, as `call` does. The question then stays open. */
  remove: () => Promise<unknown>
  /** Where to go from the page of what is deleted, unless the user has left it meanwhile. */
  leadsTo?: RouteName
  /** Overrides for the confirmation dialog, and another title for the success dialog. */
  question?: ModalOptions
  doneTitle?: string
}

/** Asks for confirmation, deletes and shows a success message. */
export const confirmDeletion = (deletion: Deletion) => {
  const { name, warning, done, timer, remove, leadsTo, question, doneTitle = t('Deleted') } = deletion
  const stays = router.stays()
  return confirmAction({
    question: { text: [name, warning].filter(Boolean).join('\n'), confirmButtonText: t('Yes_delete_it'), ...question },
    async run() {
      const outcome = await remove()
      if (leadsTo && stays()) router.go(leadsTo)
      return outcome
    },
    success: { title: doneTitle, text: done, timer },
  })
}
