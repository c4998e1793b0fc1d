/*
 * Hands AdminBox a loader, so the integration pages are imported only when it is called.
 */
import { AdminBox } from '../shell/drawer/adminBox'

export const registerIntegrations = () => AdminBox.pagesFrom(() => import('./adminPages'))
