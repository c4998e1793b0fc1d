import { APIClient } from '../foundation/network/rest'
import type { LivechatDepartment } from './records'

export const fetchDepartments = async (params?: { sort: { name: 1 } }) =>
  (await APIClient.v1.get('livechat/department', params)).departments

/** The ids of the departments that an agent belongs to. */
export const fetchDepartmentIds = async (agentId: string, params?: { enabledDepartmentsOnly: true }) => {
  const { departments } = await APIClient.v1.get(`livechat/agents/${agentId}/departments`, params)
  return departments.map(({ departmentId }) => departmentId)
}

/** The enabled departments, as the options of a select. */
export const departmentOptions = (departments: LivechatDepartment[] = []) =>
  departments.filter(({ enabled }) => enabled).map(({ _id, name }) => ({ value: _id, label: name }))
