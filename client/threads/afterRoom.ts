/*
 * Registers the message actions of threads, then the parts of discussions.
 */
import { registerDiscussions } from './discussions/register'
import { registerThreadActions } from './threadActions'

export const registerThreadsAfterRoom = () => {
  registerThreadActions()
  registerDiscussions()
}
