import { runWithOwner } from 'solid-js'
import { CachedCollection } from '../../foundation/data/cachedCollections'
import { hasAtLeastOnePermission } from '../../foundation/users/permissions'
import type { PrivateSetting } from './records'

export const hasSettingPermission = () =>
  hasAtLeastOnePermission(['view-privileged-setting', 'edit-privileged-setting', 'manage-selected-settings'])

let cache: CachedCollection<PrivateSetting> | undefined

/** All settings that the user may see. They load at the first call, and are kept current from then on. */
export const privateSettings = () =>
  (cache ??= runWithOwner(
    null,
    () =>
      new CachedCollection<PrivateSetting>({
        name: 'private-settings',
        eventType: 'onLogged',
        indexes: ['group'],
        secret: true,
      }),
  )!)
