/*
 * Brings in the search directly, but leaves the status editor to a dynamic import.
 */
import { templatesFrom } from '../platform/templates'
import './search/Search'

export const registerSidebarAfterRoom = () => {
  templatesFrom(() => import('./status/EditStatus'), ['editStatus'])
}
