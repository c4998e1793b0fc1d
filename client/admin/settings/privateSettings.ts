import { createEffect, createMemo, createRoot, on } from 'solid-js'
import { CachedCollection } from '../../foundation/data/cachedCollections'
import { callbacks } from '../../foundation/hooks'
import { hasAtLeastOnePermission } from '../../foundation/users/permissions'
import type { PrivateSetting } from './records'

export const hasSettingPermission = () =>
  hasAtLeastOnePermission(['view-privileged-setting', 'edit-privileged-setting', 'manage-selected-settings'])

const createCache = () => {
  const created = new CachedCollection<PrivateSetting>({
    name: 'private-settings',
    eventType: 'onLogged',
    indexes: ['group'],
    secret: true,
  })
  // An event may stand for removals too, which the server names only when it is asked for the changes.
  callbacks.add('cachedCollection-received-private-settings', () => void (created.ready.get() && created.trySync()))
  // What the server hands out depends on the permission, and no event tells of the difference.
  createEffect(on(createMemo(hasSettingPermission), () => created.ready.get() && created.init(), { defer: true }))
  return created
}

let cache: CachedCollection<PrivateSetting> | undefined

/** All settings that the user may see. They load at the first call, and are kept current from then on. */
export const privateSettings = () => (cache ??= createRoot(createCache, null))
