import { createRoot } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { Collection } from '../../platform/store/collection'
import type { Selector } from '../../platform/store/selector'
import { equal } from '../../platform/store/values'
import { holdEdits } from '../../shell/forms/keptEdits'
import { labelOf } from './labels'
import { privateSettings } from './privateSettings'
import type { PrivateSetting } from './records'
import { saveSettings } from './saveSettings'

type Edit = Pick<PrivateSetting, 'value' | 'editor'>

/** A saved setting with the administrator's edits written over it. */
export interface EditedSetting extends PrivateSetting {
  /** Empty for the settings that stand in no section. */
  section: string
  /** Whether it differs from what is saved. */
  changed: boolean
  isDefault: boolean
}

const isSame = (a: Edit, b: Edit) => equal(a.value, b.value) && a.editor === b.editor

const withEdit = (saved: PrivateSetting, edit: Edit = {}): EditedSetting => {
  const now = { ...saved, ...edit }
  return {
    ...now,
    section: saved.section || '',
    changed: !isSame(now, saved),
    isDefault: equal(now.value, saved.packageValue),
  }
}

const compare = <T>(a: T, b: T) => Number(a > b) - Number(a < b)

const inEditorOrder = (a: PrivateSetting, b: PrivateSetting) =>
  compare(a.section || '', b.section || '') ||
  compare(a.sorter || 0, b.sorter || 0) ||
  compare(a.i18nLabel || '', b.i18nLabel || '')

/**
 * The edits of all groups. All reads are reactive. A change on the server replaces the edit of that setting, unless it
 * is what was sent from here: then whatever was typed since stays.
 */
export const createSettingsState = (saved: Collection<PrivateSetting>) => {
  const edited = new Collection<EditedSetting>({ indexes: ['group'] })
  /** What was sent of each setting and hasn't come back yet, oldest first. */
  const sent = new Map<string, Edit[]>()
  const write = (record: PrivateSetting, edit?: Edit) => edited.upsert(record._id, withEdit(record, edit))
  const savedOf = (id: string) => saved.findOne(id, { reactive: false })!
  const editOf = (id: string): Edit => {
    const { value, editor } = edited.findOne(id, { reactive: false })!
    return { value, editor }
  }

  saved.find().observe({
    added: (record) => write(record),
    changed(record, before) {
      if (isSame(record, before)) return write(record, editOf(record._id))
      const waiting = sent.get(record._id) ?? []
      const returned = waiting.findIndex((edit) => isSame(edit, record))
      sent.set(record._id, returned < 0 ? [] : waiting.slice(returned + 1))
      write(record, returned < 0 ? undefined : editOf(record._id))
    },
    removed({ _id }) {
      sent.delete(_id)
      edited.remove(_id)
    },
  })

  const titleOf = ({ group = '' }: PrivateSetting) =>
    `${t('Administration')} (${labelOf(saved.findOne(group)?.i18nLabel || group)})`
  holdEdits(() => edited.find({ changed: true }).fetch().map(titleOf))

  const changesOf = (group: string) => edited.find({ group, changed: true })
  const changes = (group: string) => changesOf(group).fetch().toSorted(inEditorOrder)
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
    changes,
    isGroupChanged: (group: string) => changesOf(group).count() > 0,
    isSectionChanged: (group: string, section: string) => edited.find({ group, section, changed: true }).count() > 0,
    canResetSection: (group: string, section: string) => customised(group, section).count() > 0,

    update: (id: string, edit: Edit) => write(savedOf(id), { ...editOf(id), ...edit }),

    reset,

    resetSection(group: string, section: string) {
      // Chosen first: resetting a switch may disable the settings after it.
      const editable = edited
        .find({ group, section })
        .fetch()
        .filter((setting) => !isDisabled(setting))
      for (const { _id } of editable) reset(_id)
    },

    save(group: string) {
      const edits = changes(group)
      for (const edit of edits) sent.set(edit._id, [...(sent.get(edit._id) ?? []), edit])
      return saveSettings(edits)
    },

    cancel(group: string) {
      for (const { _id } of changesOf(group).fetch()) write(savedOf(_id))
    },
  }
}

let state: ReturnType<typeof createSettingsState> | undefined

/** Lasts as long as the page, so that edits are kept while other screens are open. They end with the login. */
export const settingsState = () => (state ??= createRoot(() => createSettingsState(privateSettings().collection), null))
