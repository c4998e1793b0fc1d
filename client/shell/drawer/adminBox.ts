import type { IconName } from '../../foundation/icons'
import type { Permission } from '../../foundation/users/permissions'
import { type Registered, Registry } from '../../platform/registry'
import { retry } from '../../platform/retry'
import type { Path, RouteName } from '../../platform/router'

/** Any one of them shows the way into the administration, so its pages ask for no others. */
export const adminPermissions = [
  'access-mailer',
  'access-permissions',
  'access-setting-permissions',
  'bulk-register-user',
  'create-invite-links',
  'create-user',
  'edit-privileged-setting',
  'manage-apps',
  'manage-emoji',
  'manage-incoming-integrations',
  'manage-oauth-apps',
  'manage-outgoing-integrations',
  'manage-own-incoming-integrations',
  'manage-own-outgoing-integrations',
  'manage-selected-settings',
  'manage-sounds',
  'manage-user-status',
  'run-import',
  'view-logs',
  'view-privileged-setting',
  'view-room-administration',
  'view-statistics',
  'view-user-administration',
] as const satisfies Permission[]

export type AdminPermission = (typeof adminPermissions)[number]

export interface AdminOption {
  /** Name of the route that it leads to, or a path. */
  href: RouteName | Path
  /** Its translation key. */
  i18nLabel: string
  icon: IconName
  /** Info is at 10, Import at 20, Rooms at 30, Users at 40. Entries without one follow as they were added. */
  order?: number
  permissionGranted?: () => boolean
}

type PagesModule = () => Promise<{ registerAdminPages(): void }>

const options = new Registry<AdminOption & Registered>()
const modules: PagesModule[] = []

/** What features add to the administration. */
export const AdminBox = {
  addOption: (option: AdminOption) => options.add({ ...option, id: option.href, condition: option.permissionGranted }),

  /** The menu entries that this user may use. */
  getOptions: () => options.offered(),

  /** Names a module that registers pages. It is fetched when the administration is first entered. */
  pagesFrom: (load: PagesModule) => void modules.push(load),

  /** Fetches those modules, and registers their pages in the order in which they were named. */
  async loadPages() {
    for (const module of await Promise.all(modules.map((load) => retry(load)))) module.registerAdminPages()
  },
}
