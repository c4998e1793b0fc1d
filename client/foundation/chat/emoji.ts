import { Dependency } from '../../platform/reactivity'

/** A set of emoji that a feature brings. What draws takes markup and gives it with its emoji as elements. */
export interface EmojiPackage {
  /** Sections of the picker, and where they stand in its list; at the end without a place. */
  emojiCategories: { key: string; i18n: string }[]
  categoryIndex?: number
  /** Names without colons, in the order shown. */
  emojisByCategory: Record<string, string[]>
  /** Names that also end in "_tone1" to "_tone5". */
  toneList: Record<string, 1>
  render(html: string): string
  /** Draws one short name for a cell of the picker. */
  renderPicker(code: string): string | undefined
  /** What people type for a face, and its character; `ascii` says whether it is drawn. */
  asciiList?: ReadonlyMap<string, string>
  ascii?: boolean
}

export interface EmojiEntry {
  emojiPackage: string
}

const recentKey = 'emoji.recent'

const packages: Record<string, EmojiPackage> = {
  base: {
    emojiCategories: [{ key: 'recent', i18n: 'Frequently_Used' }],
    categoryIndex: 0,
    emojisByCategory: { recent: (localStorage.getItem(recentKey) ?? '').split(',').filter(Boolean) },
    toneList: {},
    render: (html) => html,
    renderPicker: (code) => packages[emoji.list[code]?.emojiPackage ?? '']?.renderPicker(code),
  },
}

/** Which emoji there are, and how each is drawn. */
export const emoji = {
  packages,
  /** By short name with its colons (":tada:"). */
  list: {} as Record<string, EmojiEntry>,
  /** Whoever adds or removes any says so here: texts that may hold them are drawn again. */
  changed: new Dependency(),
}

/** Remembers in this browser what was picked: the last one stands first. */
export const addRecentEmoji = (name: string) => {
  const lists = packages.base.emojisByCategory
  lists.recent = [name, ...lists.recent.filter((other) => other !== name)]
  localStorage.setItem(recentKey, lists.recent.join(','))
}
