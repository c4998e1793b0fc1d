export const permissions = {
  'manage-emoji': ['admin'],
}
