/*
 * Hands settings to clients, saves changes and announces them. Registration makes a
 * "change-setting-" permission for settings that have a group, and isSelectedFor later checks it
 * for callers who may handle just some of them. Reads pass through load and writes through save.
 * The change handler then sends a short form of public settings to everyone and the whole record
 * to those who may see it.
 */
import type { Selector } from '../../client/platform/store/selector'
import type { Caller } from '../core/caller'
import { check, checkOptional } from '../core/check'
import { invalid } from '../core/errors'
import type { Server } from '../core/server'
import type { StoredSetting } from '../core/settings'
import { toldAs } from '../core/table'

export const permissions = {
  'edit-privileged-setting': ['admin'],
  'manage-selected-settings': ['admin'],
  'view-privileged-setting': ['admin'],
}

const maySeeAll = (caller: Caller) =>
  caller.hasPermission('view-privileged-setting') || caller.hasPermission('edit-privileged-setting')

/**
 * Needs both permissions: the general one, and the one made for this setting at registration.
 */
const isSelectedFor = (caller: Caller, id: string) =>
  caller.hasPermission('manage-selected-settings') && caller.hasPermission(`change-setting-${id}`)

const publicFields = ({ _id, value, editor, _updatedAt }: StoredSetting) => ({
  _id,
  value,
  ...(editor && { editor }),
  _updatedAt,
})

export const register = (server: Server) => {
  const { data } = server

  // Covers the settings present when this runs. With no roles, a permission is held by nobody
  // until a role is added.
  for (const { _id: settingId, group, section } of data.settings.find({ group: { $exists: true } })) {
    data.permissions.insert({
      _id: `change-setting-${settingId}`,
      roles: [],
      level: 'settings',
      group,
      ...(section && { section }),
      settingId,
    })
  }

  data.settings.onChange((action, setting) => {
    const { _updatedAt, ...change } = publicFields(setting)
    if (setting.public) server.notifyAll('public-settings-changed', toldAs(action), change)
    // The whole record goes out here, so the last argument has to filter the listeners by what
    // they may see.
    server.streams.emit(
      'notify-logged',
      'private-settings-changed',
      // A removal is told only to those who then ask for the changes.
      ['changed', setting],
      (caller) => maySeeAll(caller) || isSelectedFor(caller, setting._id),
    )
  })

  // The result has two shapes: a plain list without a date, or the changes since the date as
  // update and remove. Removed entries do not pass through fields.
  const load = <T>(since: unknown, selector: Selector, fields: (setting: StoredSetting) => T) => {
    if (since === undefined) return data.settings.find(selector).map(fields)
    check(since, 'date')
    const { update, remove } = data.settings.since(since, selector)
    return { update: update.map(fields), remove }
  }

  server.method('public-settings/get', (since) => load(since, { public: true }, publicFields))

  server.method('private-settings/get', function (since) {
    if (maySeeAll(this)) return load(since, {}, (setting) => setting)
    const selected = data.settings.find().filter(({ _id }) => isSelectedFor(this, _id))
    // The group's id is asked for beside the setting's own, so that the caller also gets the group
    // that the setting belongs to.
    return load(since, { _id: { $in: selected.flatMap(({ _id, group }) => [_id, group]) } }, (setting) => setting)
  })

  const save = (caller: Caller, id: unknown, value: unknown, editor?: unknown) => {
    check(id, 'string')
    checkOptional(editor, 'string')
    // A caller selected for this setting passes without the general permission.
    if (!isSelectedFor(caller, id)) caller.requirePermission('edit-privileged-setting')
    // Saving never creates a setting, so an unknown id is refused.
    if (!data.settings.findOne(id)) throw invalid('setting', { setting: id })
    data.settings.update(id, { $set: { value, ...(editor && { editor }) } })
  }

  server.method('saveSetting', function (id, value) {
    save(this, id, value)
  })

  server.method('saveSettings', function (changes) {
    check(changes, 'array')
    // Changes are saved one by one. If the third is refused, the first two stay saved.
    for (const change of changes) {
      check(change, 'object')
      save(this, change._id, change.value, change.editor)
    }
  })
}
