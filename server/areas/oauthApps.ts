export const permissions = {
  'manage-oauth-apps': ['admin'],
}
