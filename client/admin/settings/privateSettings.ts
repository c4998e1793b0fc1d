import { createEffect, createMemo, createRoot, on } from 'solid-js'
import { CachedCollection } from '../../foundation/data/cachedCollections'
import { date, listOf, record, whole, wholeObject } from '../../foundation/data/checks'
import { ChatPermissions } from '../../foundation/data/collections'
import { callbacks } from '../../foundation/hooks'
import { CONSTANTS, hasAtLeastOnePermission, hasPermission, type Permission } from '../../foundation/users/permissions'
import { accounts } from '../../platform/accounts'
import type { PrivateSetting } from './records'

const checkSetting = record<PrivateSetting>(
  [
    [date, '_updatedAt'],
    [listOf(wholeObject), 'values'],
  ],
  ['_id'],
  whole,
)

const permissions: Permission[] = ['view-privileged-setting', 'edit-privileged-setting', 'manage-selected-settings']

export const hasSettingPermission = () => hasAtLeastOnePermission(permissions)

/** Which settings the server hands out depends on these, among them one for each setting. */
const heldPermissions = () => {
  const single = ChatPermissions.find({ level: CONSTANTS.SETTINGS_LEVEL }, { fields: { _id: 1 } }).fetch()
  const names = [...permissions, ...single.map(({ _id }) => _id as Permission)]
  return names.filter((name) => hasPermission(name)).join()
}

const createCache = () => {
  const created = new CachedCollection<PrivateSetting>({
    name: 'private-settings',
    eventType: 'onLogged',
    indexes: ['group'],
    check: checkSetting,
    secret: true,
  })
  // An event may stand for removals too, which the server names only when it is asked for the changes.
  callbacks.add('cachedCollection-received-private-settings', () => void (created.ready.get() && created.trySync()))
  // No event tells of the difference.
  createEffect(on(createMemo(heldPermissions), () => accounts.userId() && created.init(), { defer: true }))
  return created
}

let cache: CachedCollection<PrivateSetting> | undefined

/** All settings that the user may see. They load at the first call, and are kept current from then on. */
export const privateSettings = () => (cache ??= createRoot(createCache, null))
