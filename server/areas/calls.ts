/**
 * Names the roles, admin and user, that hold the call-management permission.
 */
export const permissions = {
  'call-management': ['admin', 'user'],
}
