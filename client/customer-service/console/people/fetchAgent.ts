import { APIClient } from '../../../foundation/network/rest'
import { fetchDepartmentIds, fetchDepartments } from '../../departments'

/** An agent, the ids of their departments, and all departments by name. */
export const fetchAgent = async (agentId: string) => {
  const [{ user: agent }, departmentIds, departments] = await Promise.all([
    APIClient.v1.get(`livechat/users/agent/${agentId}`),
    fetchDepartmentIds(agentId),
    fetchDepartments({ sort: { name: 1 } }),
  ])
  return { agent, departmentIds, departments }
}
