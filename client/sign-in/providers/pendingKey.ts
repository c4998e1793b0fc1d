/** In the session storage while this tab is away at an OAuth provider. */
export const pendingKey = 'pn-oauth-pending'
