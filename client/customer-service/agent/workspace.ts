import { templatesFrom } from '../../platform/templates'

export const registerWorkspace = () => {
  templatesFrom(() => import('./AgentInfo'), ['agentInfo'])
}
