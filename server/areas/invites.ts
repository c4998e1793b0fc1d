export const permissions = {
  'create-invite-links': ['admin', 'owner', 'moderator'],
}
