import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { holdPage } from '../../platform/upgrades'

let kept = new Map<string, unknown>()
accounts.onLogout(() => {
  kept = new Map()
})

/**
 * What was typed into forms that the user has left, by form and record. Only in memory, as it may hold passwords. A form
 * asks for it once, so that whatever it keeps later still belongs to its own login.
 */
export const keptEdits = () => kept

/** While `areThere`, the user is asked before he closes the page or logs out. */
export const holdEdits = (areThere: () => boolean) => holdPage(() => areThere() && t('Unsaved_changes_will_be_lost'))

holdEdits(() => kept.size > 0)
