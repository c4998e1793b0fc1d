import type { UserRef } from '../../client/foundation/data/records'
import { check } from '../caller'
import type { Server } from '../server'

export const permissions = (server: Server) => {
  const { data } = server

  const tellRoles = (u: UserRef, now: string[] = [], before: string[] = [], scope?: string) => {
    for (const _id of now) if (!before.includes(_id)) tellRole('added', _id, u, scope)
    for (const _id of before) if (!now.includes(_id)) tellRole('removed', _id, u, scope)
  }
  const tellRole = (type: string, _id: string, { _id: userId, username, name }: UserRef, scope?: string) =>
    server.notifyLogged('roles-change', { type, _id, u: { _id: userId, username, name }, scope })

  data.permissions.onChange((action, permission) => server.notifyLogged('permissions-changed', action, permission))
  data.roles.onChange((action, role) =>
    server.emit('roles', 'roles', { ...role, type: action === 'removed' ? 'removed' : 'changed' }),
  )
  data.users.onChange((action, user, before) => tellRoles(user, action === 'removed' ? [] : user.roles, before?.roles))
  data.subscriptions.onChange((action, { u, roles, rid }, before) =>
    tellRoles(u, action === 'removed' ? [] : roles, before?.roles, rid),
  )

  server.method('permissions/get', function (since) {
    this.requireUser()
    if (since === undefined) return data.permissions.find()
    check(since, 'date')
    return data.permissions.since(since)
  })

  /** Those who hold more than what everybody does. */
  server.method('getUserRoles', function () {
    this.requireUser()
    return data.users
      .find()
      .filter(({ roles }) => roles?.some((role) => role !== 'user'))
      .map(({ _id, username, roles }) => ({ _id, username, roles }))
  })

  server.rest('GET', 'roles.list', (request) => {
    request.requireUser()
    return { roles: data.roles.find() }
  })
}
