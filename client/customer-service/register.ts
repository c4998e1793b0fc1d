import { registerWorkspace } from './agent/workspace'

export const registerCustomerService = () => {
  registerWorkspace()
}
