export const permissions = {
  'view-statistics': ['admin'],
}
