import { createContext, useContext } from 'solid-js'
import { Collection } from '../../platform/store/collection'
import type { Selector } from '../../platform/store/selector'
import { equal } from '../../platform/store/values'
import { holdReload } from '../../platform/upgrades'
import type { PrivateSetting } from './records'

type Edit = Pick<PrivateSetting, 'value' | 'editor'>

/** A saved setting with the administrator's edits written over it. */
export interface EditedSetting extends PrivateSetting {
  /** Empty for the settings that stand in no section. */
  section: string
  /** Whether it differs from what is saved. */
  changed: boolean
  isDefault: boolean
}

const withEdit = (saved: PrivateSetting, edit: Edit = {}): EditedSetting => {
  const now = { ...saved, ...edit }
  return {
    ...now,
    section: saved.section || '',
    changed: !equal(now.value, saved.value) || now.editor !== saved.editor,
    isDefault: equal(now.value, saved.packageValue),
  }
}

const compare = <T>(a: T, b: T) => Number(a > b) - Number(a < b)

const inEditorOrder = (a: PrivateSetting, b: PrivateSetting) =>
  compare(a.section || '', b.section || '') ||
  compare(a.sorter || 0, b.sorter || 0) ||
  compare(a.i18nLabel || '', b.i18nLabel || '')

/**
 * The edits of all groups, for as long as the editor is open. All reads are reactive. A change on the server replaces
 * the edit of that setting.
 */
export const createSettingsState = (saved: Collection<PrivateSetting>) => {
  const edited = new Collection<EditedSetting>({ indexes: ['group'] })
  const write = (record: PrivateSetting, edit?: Edit) => edited.upsert(record._id, withEdit(record, edit))
  saved.find().observe({
    added: (record) => write(record),
    changed: (record) => write(record),
    removed: ({ _id }) => edited.remove(_id),
  })

  holdReload(() => edited.find({ changed: true }).count() > 0)

  const savedOf = (id: string) => saved.findOne(id, { reactive: false })!
  const changesOf = (group: string) => edited.find({ group, changed: true })
  const customised = (group: string, section: string) => edited.find({ group, section, isDefault: false })

  const isDisabled = ({ _id, blocked, enableQuery }: PrivateSetting) => {
    if (blocked || !enableQuery) return blocked === true
    try {
      const queries: Selector[] = [typeof enableQuery === 'string' ? JSON.parse(enableQuery) : enableQuery].flat()
      return !queries.every((query) => edited.find(query).count() > 0)
    } catch (error) {
      console.error(`Invalid enable query of the setting ${_id}`, error)
      return true
    }
  }

  const reset = (id: string) => write(savedOf(id), { value: savedOf(id).packageValue })

  return {
    group: (id: string) => saved.findOne({ _id: id, type: 'group' }),

    /** Read from the saved records, so that typing doesn't sort them again. */
    sections(group: string) {
      const ids = new Map<string, string[]>()
      for (const { _id, section } of saved.find({ group }).fetch().toSorted(inEditorOrder)) {
        ids.set(section || '', [...(ids.get(section || '') ?? []), _id])
      }
      return Array.from(ids, ([name, settings]) => ({ name, settings }))
    },

    setting: (id: string) => edited.findOne(id),
    isDisabled,
    changes: (group: string) => changesOf(group).fetch().toSorted(inEditorOrder),
    isGroupChanged: (group: string) => changesOf(group).count() > 0,
    isSectionChanged: (group: string, section: string) => edited.find({ group, section, changed: true }).count() > 0,
    canResetSection: (group: string, section: string) => customised(group, section).count() > 0,

    update(id: string, edit: Edit) {
      const { value, editor } = edited.findOne(id, { reactive: false })!
      write(savedOf(id), { value, editor, ...edit })
    },

    reset,

    resetSection(group: string, section: string) {
      // Chosen first: resetting a switch may disable the settings after it.
      const editable = edited
        .find({ group, section })
        .fetch()
        .filter((setting) => !isDisabled(setting))
      for (const { _id } of editable) reset(_id)
    },

    cancel(group: string) {
      for (const { _id } of changesOf(group).fetch()) write(savedOf(_id))
    },
  }
}

export const SettingsStateContext = createContext<ReturnType<typeof createSettingsState>>()

export const useSettingsState = () => useContext(SettingsStateContext)!
