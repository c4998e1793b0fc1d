import { hasRole } from '../foundation/users/permissions'
import { accounts } from '../platform/accounts'

/** Whether the user's own departments don't limit them. Reactive. */
export const managesAll = () => hasRole(accounts.userId() ?? '', ['admin', 'livechat-manager'])
