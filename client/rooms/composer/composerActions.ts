import type { IconName } from '../../foundation/icons'
import { Dependency } from '../../platform/reactivity'

export interface ActionContext {
  rid: string
  tmid?: string
  /** The root element of the message box. */
  messageBox: HTMLElement
  event: Event
}

export interface MessageBoxAction {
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

const listed = (group: string) =>
  (groups.get(group) ?? [])
    .filter(({ condition }) => !condition || condition())
    .sort((a, b) => (a.order ?? 0) - (b.order ?? 0))

/** The entries whose condition holds: those of one group, or of every group that has any. Reactive. */
function get(): Record<string, MessageBoxAction[]>
function get(group: string): MessageBoxAction[]
function get(group?: string) {
  changes.depend()
  if (group) return listed(group)
  const all = [...groups.keys()].map((name) => [name, listed(name)] as const)
  return Object.fromEntries(all.filter(([, entries]) => entries.length > 0))
}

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

    /** Removes the entries whose id matches. Returns the others, or false if there is no such group. */
    remove(group: string, pattern: RegExp) {
      const rest = groups.get(group)?.filter(({ id }) => id.search(pattern) < 0)
      if (!rest) return false
      groups.set(group, rest)
      changes.changed()
      return rest
    },

    get,

    getById: (id: string) => [...groups.values()].flat().filter((entry) => entry.id === id),
  },
}
