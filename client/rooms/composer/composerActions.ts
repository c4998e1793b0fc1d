import type { IconName } from '../../foundation/icons'
import { Dependency } from '../../platform/reactivity'

export interface ActionContext {
  rid: string
  tmid?: string
  /** The root element of the message box. */
  messageBox: HTMLElement
  event: Event
}

interface MessageBoxAction {
  /** Several entries may share one. */
  id: string
  /** A translation key. */
  label: string
  /** Literal text, shown instead of the translated label. */
  text?: string
  icon: IconName
  /** Within its group, lower ones come first. The default is 0. */
  order?: number
  condition?: () => unknown
  action?: (context: ActionContext) => unknown
}

/** By the translation key of their heading. */
const groups = new Map<string, MessageBoxAction[]>()
const changes = new Dependency()

const offered = (entries: MessageBoxAction[]) =>
  entries.filter(({ condition }) => !condition || condition()).sort((a, b) => (a.order ?? 0) - (b.order ?? 0))

export const messageBox = {
  /** The entries of the composer's "+" menu. */
  actions: {
    /** Does nothing if the group already has an entry with this label. */
    add(group: string, label: string, entry: Omit<MessageBoxAction, 'label'>) {
      const entries = groups.get(group) ?? []
      if (entries.some((known) => known.label === label)) return
      groups.set(group, [...entries, { ...entry, label }])
      changes.changed()
    },

    /** Removes the entries whose id matches. */
    remove(group: string, pattern: RegExp) {
      const rest = groups.get(group)?.filter(({ id }) => id.search(pattern) < 0)
      if (!rest) return
      groups.set(group, rest)
      changes.changed()
    },

    /** The entries whose condition holds, for every group that has any. Reactive. */
    get() {
      changes.depend()
      const all = [...groups].map(([name, entries]) => [name, offered(entries)] as const)
      return Object.fromEntries(all.filter(([, entries]) => entries.length > 0))
    },

    getById: (id: string) => [...groups.values()].flat().filter((entry) => entry.id === id),
  },
}
