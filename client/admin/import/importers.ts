/** The importers that a server has. `name` is the key of a text, or a plain name. */
export const Importers = [
  { key: 'csv', name: 'CSV' },
  { key: 'hipchat', name: 'HipChat (zip)' },
  { key: 'hipchatenterprise', name: 'HipChat (tar.gz)' },
  { key: 'slack', name: 'Slack' },
  { key: 'slack-users', name: 'Slack_Users' },
]
