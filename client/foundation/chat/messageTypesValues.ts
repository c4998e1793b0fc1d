/** The kinds of system message that a room or the server can hide. */
export const MessageTypesValues = [
  'uj',
  'ul',
  'ru',
  'au',
  'mute_unmute',
  'r',
  'ut',
  'wm',
  'rm',
  'subscription_role_added',
  'subscription_role_removed',
  'room_archived',
  'room_unarchived',
].map((key) => ({ key, i18nLabel: `Message_HideType_${key}` }))
