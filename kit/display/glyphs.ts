/** Every icon of the kit by its name, with the drawing of `lucide-static` that the build puts behind it. */
export const glyphs = {
  'arrow-down': 'chevron-down',
  at: 'at-sign',
  ban: 'ban',
  'checkmark-circled': 'circle-check',
  cross: 'x',
  download: 'download',
  'info-circled': 'info',
  key: 'key-round',
  magnifier: 'search',
  mail: 'mail',
  menu: 'ellipsis-vertical',
  reload: 'refresh-cw',
  trash: 'trash-2',
  undo: 'undo-2',
  user: 'user',
  warning: 'triangle-alert',
}

export type IconName = keyof typeof glyphs
