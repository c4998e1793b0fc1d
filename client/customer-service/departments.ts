import { APIClient } from '../foundation/network/rest'
import type { LivechatDepartment, LivechatDepartmentAgent } from './records'

export const fetchDepartments = async (params?: { sort: { name: 1 } }) =>
  (await APIClient.v1.get<{ departments: LivechatDepartment[] }>('livechat/department', params)).departments

/** The ids of the departments that an agent belongs to. */
export const fetchDepartmentIds = async (agentId: string, params?: { enabledDepartmentsOnly: true }) => {
  const path = `livechat/agents/${agentId}/departments`
  const { departments } = await APIClient.v1.get<{ departments: LivechatDepartmentAgent[] }>(path, params)
  return departments.map(({ departmentId }) => departmentId)
}

/** The enabled departments, as the options of a select. */
export const departmentOptions = (departments: LivechatDepartment[] = []) =>
  departments.filter(({ enabled }) => enabled).map(({ _id, name }) => ({ value: _id, label: name }))
