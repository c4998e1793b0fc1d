export const permissions = {
  'access-mailer': ['admin'],
  'mail-messages': ['admin', 'user'],
}
