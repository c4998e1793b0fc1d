/** A session storage key, set while this tab is at an OAuth provider. */
export const pendingKey = 'pn-oauth-pending'
