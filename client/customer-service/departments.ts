import { fetchRows } from './fetchPage'
import type { LivechatDepartment } from './records'

export const fetchDepartments = async (params?: { sort: { name: 1 } }) =>
  (await fetchRows('livechat/department', 'departments', params)).rows

/** The ids of the departments that an agent belongs to. */
export const fetchDepartmentIds = async (agentId: string, params?: { enabledDepartmentsOnly: true }) => {
  const { rows } = await fetchRows(`livechat/agents/${agentId}/departments`, 'departments', params)
  return rows.map(({ departmentId }) => departmentId)
}

/** The enabled departments, as the options of a select. */
export const departmentOptions = (departments: LivechatDepartment[] = []) =>
  departments.filter(({ enabled }) => enabled).map(({ _id, name }) => ({ value: _id, label: name }))
