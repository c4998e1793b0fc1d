export const permissions = {
  'add-user-to-any-c-room': ['admin'],
  'add-user-to-any-p-room': ['admin'],
  'add-user-to-joined-room': ['admin', 'owner', 'moderator'],
  'ban-user': ['admin', 'owner', 'moderator'],
  'mute-user': ['admin', 'owner', 'moderator'],
  'remove-user': ['admin', 'owner', 'moderator'],
  'set-leader': ['admin', 'owner'],
  'set-moderator': ['admin', 'owner'],
  'set-owner': ['admin', 'owner'],
  'view-broadcast-member-list': ['admin', 'owner', 'moderator'],
}
