/*
 * Maintains departments and the membership rows that link them to agents. Membership can be edited
 * from either side: by department through setMembers, or by agent through saveAgentInfo. Both
 * check every id before the first write, remove the rows that are no longer wanted and then add
 * the rest. A listener on the membership table keeps each department's numAgents in step,
 * whichever way the rows change.
 */
import { check, checkArrayOf } from '../../../core/check'
import { ServerError } from '../../../core/errors'
import type { Server } from '../../../core/server'
import { tables } from '../tables'
import { requireRecord, saveRecord } from './records'

/** Departments, and which agents belong to them. */
export const registerDepartments = (server: Server) => {
  const { departments, departmentAgents } = tables(server)

  // Counts the rows afresh instead of adding or subtracting one, so the number is right again
  // after any change.
  departmentAgents.onChange((_action, { departmentId }) =>
    departments.update(departmentId, { $set: { numAgents: departmentAgents.find({ departmentId }).length } }),
  )

  // The username for the membership row is taken from the user record and not from what the caller
  // sent.
  const requireAgent = (id: unknown) => {
    const { _id: agentId, username = '', roles } = requireRecord(server.data.users, id)
    if (!roles?.includes('livechat-agent')) throw new ServerError('error-invalid-user', 'Not an agent')
    return { agentId, username }
  }

  const checkMembers = (agents: unknown) => {
    checkArrayOf(agents, 'object')
    // Texts are accepted as numbers: '3' becomes 3, while 'abc' or a missing value becomes 0.
    return agents.map(({ agentId, count, order }) => ({
      ...requireAgent(agentId),
      count: Number(count) || 0,
      order: Number(order) || 0,
    }))
  }

  const setMembers = (departmentId: string, members: ReturnType<typeof checkMembers>) => {
    // The submitted list is complete, not an addition: whoever is missing from it leaves the
    // department, and an empty list removes everybody.
    departmentAgents.remove({ departmentId, agentId: { $nin: members.map(({ agentId }) => agentId) } })
    for (const member of members) {
      // Passing on the id of an existing row updates it, so an agent does not get a second row in
      // the same department.
      const stored = departmentAgents.findOne({ departmentId, agentId: member.agentId })
      saveRecord(departmentAgents, stored?._id, { departmentId, ...member })
    }
  }

  server.method('livechat:saveDepartment', function (id, department, agents) {
    this.requirePermission('manage-livechat-departments')
    check(department, 'object')
    const { name, description, email } = department
    check(name, 'string')
    check(description, 'string')
    check(email, 'string')
    // Checked before the department is saved, so a wrong agent does not leave a half-saved
    // department behind.
    const members = checkMembers(agents)
    const departmentId = saveRecord(departments, id, {
      name,
      description,
      email,
      enabled: department.enabled === true,
      showOnRegistration: department.showOnRegistration === true,
      showOnOfflineForm: department.showOnOfflineForm === true,
      requestTagBeforeClosingChat: department.requestTagBeforeClosingChat === true,
      numAgents: members.length,
    })
    setMembers(departmentId, members)
  })

  server.method('livechat:saveDepartmentAgents', function (id, agents) {
    this.requirePermission('add-livechat-department-agents')
    setMembers(requireRecord(departments, id)._id, checkMembers(agents))
  })

  server.method('livechat:saveAgentInfo', function (id, _customFields, departmentIds) {
    this.requirePermission('add-livechat-department-agents')
    const agent = requireAgent(id)
    checkArrayOf(departmentIds, 'string')
    // All departments are checked first; an unknown one stops the call before the agent loses any
    // membership.
    for (const departmentId of departmentIds) requireRecord(departments, departmentId)
    departmentAgents.remove({ agentId: agent.agentId, departmentId: { $nin: departmentIds } })
    for (const departmentId of departmentIds) {
      // An existing row is left alone and keeps its count and order, which this form does not
      // send. setMembers, in contrast, overwrites both.
      if (departmentAgents.findOne({ departmentId, agentId: agent.agentId })) continue
      departmentAgents.insert({ ...agent, departmentId, count: 0, order: 0 })
    }
  })

  server.method('livechat:removeDepartment', function (id) {
    this.requirePermission('manage-livechat-departments')
    const { _id } = requireRecord(departments, id)
    // The members go first, so the listener still finds the department when it updates the number,
    // and no row is left pointing to a removed department.
    departmentAgents.remove({ departmentId: _id })
    departments.remove(_id)
  })
}
