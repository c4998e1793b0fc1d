export const permissions = {
  'manage-sounds': ['admin'],
}
