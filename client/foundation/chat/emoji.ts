import { Dependency } from '../../platform/reactivity'
import { localStore } from '../../platform/storage'

/** A set of emoji added by a feature. Its render functions take markup and return it with the emoji as elements. */
export interface EmojiPackage {
  /** Sections of the picker and their positions in it. A section without a position goes last. */
  emojiCategories: { key: string; i18n: string }[]
  categoryIndex?: number
  /** Names without colons, in the order shown. */
  emojisByCategory: Record<string, string[]>
  /** Names that also end in "_tone1" to "_tone5". */
  toneList: Record<string, 1>
  /** Codes that a server may not know yet. They are drawn, but not offered. */
  later?: ReadonlySet<string>
  render(html: string, writtenAt?: Date): string
  /** Draws one short name for a cell of the picker. */
  renderPicker(code: string): string | undefined
  /** Emoticons such as ":)" and their characters. `ascii` says whether they are converted. */
  asciiList?: ReadonlyMap<string, string>
  ascii?: boolean
}

interface EmojiEntry {
  emojiPackage: string
}

const recentKey = 'emoji.recent'

const packages: Record<string, EmojiPackage> = {
  base: {
    emojiCategories: [{ key: 'recent', i18n: 'Frequently_Used' }],
    categoryIndex: 0,
    emojisByCategory: { recent: (localStore.get(recentKey) ?? '').split(',').filter(Boolean) },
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
  /** Trigger this after adding or removing emoji, so that texts are rendered again. */
  changed: new Dependency(),
}

/** Stores a picked emoji in this browser's list of recent ones, newest first. */
export const addRecentEmoji = (name: string) => {
  const lists = packages.base.emojisByCategory
  lists.recent = [name, ...lists.recent.filter((other) => other !== name)]
  localStore.set(recentKey, lists.recent.join(','))
}
