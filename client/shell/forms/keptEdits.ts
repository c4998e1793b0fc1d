import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { askBeforeEnd, holdPage } from '../../platform/upgrades'

let kept = new Map<string, unknown>()
accounts.onLogout(() => {
  kept = new Map()
})

/**
 * What was typed into forms that the user has left, by form and record. Only in memory, as it may hold passwords. A form
 * asks for it once, so that whatever it keeps later still belongs to its own login.
 */
export const keptEdits = () => kept

const describe = (areThere: () => boolean) => () => areThere() && t('Unsaved_changes_will_be_lost')

/** While `areThere`, the user is asked before he closes the page or logs out. */
export const holdEdits = (areThere: () => boolean) => holdPage(describe(areThere))

// Nobody may ever come back to them, and an old page that waited for that would miss its files for good.
askBeforeEnd(describe(() => kept.size > 0))
