import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { escapeHTML } from '../../platform/markup'
import { equal, type Fields, mapValues } from '../../platform/store/values'
import { askBeforeEnd, holdPage } from '../../platform/upgrades'
import { type Edits, filterValues } from './rebased'

let kept = new Map<string, { title: string; texts: Edits }>()
/** Of a login that has ended by itself. Only in the page's memory: some fields are for keys to other services. */
let left: { userId: string; kept: typeof kept } | undefined
accounts.onLogout((userId, isRefused) => {
  // An open form adds its texts when it goes.
  left = isRefused ? { userId, kept } : undefined
  kept = new Map()
})
accounts.onLogin((userId) => {
  if (left?.userId === userId) kept = left.kept
  left = undefined
})

/**
 * What was written into forms that the user has left, by form and record. A form asks for it once, so that whatever it
 * keeps later still belongs to its own login.
 */
export const keptEdits = (own = kept) => ({
  keep(key: string, title: string, texts: Edits) {
    if (Object.keys(texts).length > 0) own.set(key, { title, texts })
  },
  /** For the next visit, which keeps again what is left of them. */
  take(key: string) {
    const { texts = {} } = own.get(key) ?? {}
    own.delete(key)
    return mapValues(texts, (text) => ({ ...text, isEarlier: true }))
  },
  /** For a save that has ended after its form was left. */
  drop(key: string, saved: Fields) {
    const { title = '', texts = {} } = own.get(key) ?? {}
    own.delete(key)
    this.keep(
      key,
      title,
      filterValues(texts, ({ value }, name) => !equal(value, saved[name])),
    )
  },
})

const describe = (titles: () => string[]) => () => {
  const forms = escapeHTML([...new Set(titles())].join(', '))
  return forms && t('Unsaved_changes_will_be_lost', { forms })
}

/** While `titles` names forms with edits, the user is asked before he closes the page or logs out. */
export const holdEdits = (titles: () => string[]) => holdPage(describe(titles))

// Nobody may ever come back to them, and an old page that waited for that would miss its files for good.
askBeforeEnd(describe(() => [...kept.values()].map(({ title }) => title)))
