/*
 * Lets anybody who may view livechat rooms read departments, their agents, custom fields and tags.
 * Nothing here changes a record.
 */
import { paged, pagedRows } from '../../core/paging'
import type { Server } from '../../core/server'
import { mentions } from './console/records'
import { tables } from './tables'

/** What agents may read of the managers' records. */
export const registerLookups = (server: Server) => {
  const { departments, departmentAgents, customFields, tags } = tables(server)

  server.rest('GET', 'livechat/department', (request) => {
    request.requirePermission('view-l-room')
    // The search comes before the paging, so pages are cut from the matching departments only.
    return pagedRows(
      request,
      'departments',
      departments.find().filter(({ name }) => mentions(request, 'text', name)),
    )
  })

  server.rest('GET', 'livechat/department/:id', (request) => {
    request.requirePermission('view-l-room')
    const department = departments.require('department', request.params.id)
    // Agents are left out only for the exact text 'false'; a missing parameter includes them.
    if (request.query.get('includeAgents') === 'false') return { department }
    return { department, agents: departmentAgents.find({ departmentId: department._id }) }
  })

  server.rest('GET', 'livechat/agents/:id/departments', (request) => {
    request.requirePermission('view-l-room')
    const enabledOnly = request.query.get('enabledDepartmentsOnly') === 'true'
    const links = departmentAgents.find({ agentId: request.params.id })
    // The answer holds the links between agent and department, not the departments themselves.
    // With `enabledDepartmentsOnly`, a link whose department no longer exists is dropped as well.
    return {
      departments: links.filter(({ departmentId }) => !enabledOnly || departments.findOne(departmentId)?.enabled),
    }
  })

  server.rest('GET', 'livechat/custom-fields', (request) => {
    request.requirePermission('view-l-room')
    return paged(request, 'customFields', customFields.find())
  })

  // Gives the same records as the route above, but all at once instead of in pages.
  server.method('livechat:getCustomFields', function () {
    this.requirePermission('view-l-room')
    return customFields.find()
  })

  server.method('livechat:getTagsList', function () {
    this.requirePermission('view-l-room')
    return tags.find().map(({ name, departments }) => ({ name, departments }))
  })
}
