/*
 * Lists the agents and managers, and gives or takes away these roles. Being one or the other is a
 * role on the user's own record, so one person can be both. The four methods go through `setRole`,
 * which checks the caller's permission before it looks up the user. An agent also has a livechat
 * status and links to departments, which the agent methods bring into line with the role.
 */
import type { Caller } from '../../../core/caller'
import { invalid } from '../../../core/errors'
import { paged, pagedRows } from '../../../core/paging'
import type { Server } from '../../../core/server'
import { type AgentRecord, tables } from '../tables'
import { mentions } from './records'

type Kind = 'agent' | 'manager'

/**
 * Answers carry only these fields, so the rest of the user's record stays on the server.
 */
const staffFields = ({ _id, username, name, status, statusLivechat, statusText, emails }: AgentRecord) => ({
  _id,
  username,
  name,
  status,
  statusLivechat,
  statusText,
  emails,
})

/** Who is an agent, and who a manager. */
export const registerStaff = (server: Server) => {
  const { users } = server.data

  for (const kind of ['agent', 'manager']) {
    server.rest('GET', `livechat/users/${kind}`, (request) => {
      // Agents choose from the list of agents when they forward a chat.
      request.requirePermission(kind === 'agent' ? 'view-l-room' : 'manage-livechat-managers')
      // The search covers the name, the username and the first email address. Without a `text`
      // parameter everybody with the role matches.
      const found = users
        .find({ roles: `livechat-${kind}` })
        .filter(({ name, username, emails }) => mentions(request, 'text', name, username, emails?.[0]?.address))
      const page = kind === 'agent' ? pagedRows : paged
      return page(request, 'users', found.map(staffFields), { name: 1, _id: 1 })
    })
  }

  server.rest('GET', 'livechat/users/agent/:id', (request) => {
    request.requirePermission('view-l-room')
    // Asking for the role too means that a user who isn't an agent gets the same error as an
    // unknown id.
    const agent = users.findOne({ _id: request.params.id, roles: 'livechat-agent' })
    if (!agent) throw invalid('user')
    return { user: staffFields(agent) }
  })

  const setRole = (caller: Caller, username: unknown, kind: Kind, held: boolean) => {
    caller.requirePermission(`manage-livechat-${kind}s`)
    const user = users.require('user', username, 'username')
    // Giving a role twice doesn't store it twice, and taking away one that isn't held changes
    // nothing.
    users.update(user._id, { [held ? '$addToSet' : '$pull']: { roles: `livechat-${kind}` } })
    return user._id
  }

  server.method('livechat:addManager', function (username) {
    setRole(this, username, 'manager', true)
  })

  server.method('livechat:removeManager', function (username) {
    setRole(this, username, 'manager', false)
  })

  server.method('livechat:addAgent', function (username) {
    // `setRole` runs first, as an argument, so a refused caller or an unknown user throws before
    // the status is touched.
    users.update(setRole(this, username, 'agent', true), { $set: { statusLivechat: 'available' } })
  })

  server.method('livechat:removeAgent', function (username) {
    const agentId = setRole(this, username, 'agent', false)
    users.update(agentId, { $set: { statusLivechat: 'not-available' } })
    // Otherwise the person would still be listed among the agents of their departments.
    tables(server).departmentAgents.remove({ agentId })
  })
}
