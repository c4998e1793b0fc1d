import type { IconName } from '../foundation/icons'
import { type Registered, Registry } from '../platform/registry'

interface Entry extends Registered {
  /** Key of its text. */
  name: string
  icon: IconName
}

/** The account's pages. The entry with the id "security" leads to the template `accountSecurity`. */
export const accountMenu = new Registry<Entry>()
