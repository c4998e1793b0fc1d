/*
 * Registers the agent's workspace, then the console.
 */
import { registerWorkspace } from './agent/workspace'
import { registerConsole } from './console/entry'

export const registerCustomerServiceAfterRoom = () => {
  registerWorkspace()
  registerConsole()
}
