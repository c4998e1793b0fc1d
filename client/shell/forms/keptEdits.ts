import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { escapeHTML } from '../../platform/markup'
import { askBeforeEnd, holdPage } from '../../platform/upgrades'

/** Texts that were written into a form which the user has left. */
export interface KeptTexts<Values = object> {
  /** What he calls the form. */
  title: string
  /** What was stored in their place. */
  before: Partial<Values>
  texts: Partial<Values>
}

export const nothingKept: KeptTexts = { title: '', before: {}, texts: {} }

let kept = new Map<string, KeptTexts>()
accounts.onLogout(() => {
  kept = new Map()
})

/** By form and record. A form asks for it once, so that whatever it keeps later still belongs to its own login. */
export const keptEdits = () => kept

const describe = (titles: () => string[]) => () => {
  const forms = escapeHTML([...new Set(titles())].join(', '))
  return forms && t('Unsaved_changes_will_be_lost', { forms })
}

/** While `titles` names forms with edits, the user is asked before he closes the page or logs out. */
export const holdEdits = (titles: () => string[]) => holdPage(describe(titles))

// Nobody may ever come back to them, and an old page that waited for that would miss its files for good.
askBeforeEnd(describe(() => [...kept.values()].map(({ title }) => title)))
