import type { RoleRecord } from '../../client/foundation/data/records'
import type { Server } from './server'
import type { StoredSetting } from './settings'

/** What a file in `areas/` may export. Areas must not depend on the order in which they are added. */
export interface Area {
  /** Made with `publicSettings` and `privateSettings`. */
  settings?: StoredSetting[][]
  /** Each permission with the roles that have it at first. */
  permissions?: Record<string, string[]>
  roles?: RoleRecord[]
  /** Adds methods, endpoints, routes, streams, publications and hook handlers. */
  register?(server: Server): void
  /** Adds to the sample users, rooms and messages. Not run for an empty server. */
  sample?(server: Server): void
  /** Lines for `npm start` to print: a topic, and from column 20 whom to sign in as or what to try. */
  hints?(server: Server): string[]
}

export const addAreas = (server: Server, areas: Area[]) => {
  const { data } = server
  for (const { settings = [], permissions = {}, roles = [] } of areas) {
    data.addSettings(settings.flat())
    for (const [permission, holders] of Object.entries(permissions)) data.addPermission(permission, holders)
    for (const role of roles) data.roles.insert(role)
  }
  for (const area of areas) area.register?.(server)
}

/**
 * An area's own table or other state, created once for each server, since tests run many.
 *
 *     export const sounds = perServer(() => new Table<Sound>())
 *     sounds(server).find()
 */
export const perServer = <T>(create: () => T) => {
  const instances = new WeakMap<Server, T>()
  return (server: Server) => {
    if (!instances.has(server)) instances.set(server, create())
    return instances.get(server)!
  }
}
