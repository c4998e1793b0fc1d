import { type EmojiPackage, emoji } from '../../foundation/chat/emoji'
import { mirror } from '../../foundation/data/mirror'
import { APIClient } from '../../foundation/network/rest'
import { Notifications } from '../../foundation/network/streams'
import { passing, record } from '../../platform/checks'
import { pathOnServer } from '../../platform/host'
import { escapeHTML, unescapeHTML } from '../../platform/markup'
import { session } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { inText } from '../text/rendering'
import { replaceNames } from './replaceNames'

/** A picture that an administrator has uploaded. */
export interface CustomEmoji {
  name: string
  aliases?: string[]
  extension: string
  /** Set in update events. */
  previousName?: string
}

const checkEmoji = record<CustomEmoji>([], ['name', 'extension'])

const byName = new Map<string, CustomEmoji>()
/** By name or alias, with its colons. */
const byCode = new Map<string, CustomEmoji>()
/** Renamed emoji by their old codes, which earlier messages and reactions still hold. */
const renamed = new Map<string, { name: string; at: number }>()

/** The URL goes unquoted into a style, where a bracket or a quote would end it. */
const encode = (text: string) =>
  encodeURIComponent(text).replace(/[()']/g, (character) => `%${character.charCodeAt(0).toString(16)}`)

/** Reactive: the address changes with the picture. */
export const getEmojiUrlFromName = (name: string | undefined, extension: string) =>
  name &&
  pathOnServer(`emoji-custom/${encode(name)}.${encode(extension)}?_dc=${session.get(`emoji_random_${name}`) ?? 0}`)

const findRenamed = (code: string, writtenAt?: Date) => {
  const { name, at = 0 } = renamed.get(code) ?? {}
  return name && !(Number(writtenAt) > at) ? byName.get(name) : undefined
}

const draw = (code: string, writtenAt?: Date) => {
  const found = byCode.get(code) ?? (!emoji.list[code] && findRenamed(code, writtenAt))
  if (!found) return undefined
  const [address, name, typed] = [getEmojiUrlFromName(found.name, found.extension)!, found.name, code].map(escapeHTML)
  return `<span class="emoji" style="background-image:url(${address});" data-emoji="${name}" title="${typed}">${typed}</span>`
}

export const emojiCustom: EmojiPackage = {
  emojiCategories: [{ key: 'parlonet', i18n: 'Custom' }],
  categoryIndex: 1,
  emojisByCategory: { parlonet: [] },
  toneList: {},
  render(html, writtenAt) {
    if (byCode.size === 0 || !html.includes(':')) return html
    return inText(html, (text) => replaceNames(text, (name) => draw(`:${unescapeHTML(name)}:`, writtenAt)))
  },
  renderPicker: (code) => draw(code),
}

/** Copies the custom emoji into the registry and re-renders all texts. */
const publish = () => {
  if (byName.size === 0 && byCode.size === 0) return
  for (const code of byCode.keys()) {
    delete emoji.list[code]
    // Restore the standard emoji of the same name.
    if (emoji.packages.emojiStandard?.renderPicker(code)) emoji.list[code] = { emojiPackage: 'emojiStandard' }
  }
  byCode.clear()
  for (const record of byName.values()) {
    for (const name of [record.name, ...(record.aliases ?? [])]) {
      byCode.set(`:${name}:`, record)
      emoji.list[`:${name}:`] = { emojiPackage: 'emojiCustom' }
    }
  }
  emojiCustom.emojisByCategory.parlonet = [...byName.keys()]
  emoji.changed.changed()
}

export const updateEmojiCustom = ({ previousName, ...record }: CustomEmoji) => {
  session.set(`emoji_random_${record.name}`, Math.round(Math.random() * 1000))
  if (previousName && previousName !== record.name) {
    for (const old of renamed.values()) if (old.name === previousName) old.name = record.name
    // The event may come twice.
    if (byName.delete(previousName)) renamed.set(`:${previousName}:`, { name: record.name, at: realtime.serverTime() })
  }
  // A change that names no aliases has dropped them.
  const dropped = previousName ? { aliases: [] } : {}
  byName.set(record.name, { ...byName.get(record.name), ...dropped, ...record })
  publish()
}

export const deleteEmojiCustom = ({ name }: Pick<CustomEmoji, 'name'>) => {
  byName.delete(name)
  publish()
}

export const startCustomEmoji = () => {
  emoji.packages.emojiCustom = emojiCustom
  mirror(
    () => APIClient.v1.get('emoji-custom.list'),
    ({ emojis }) => {
      byName.clear()
      for (const found of passing(checkEmoji, emojis.update)) byName.set(found.name, found)
      publish()
    },
  )
  Notifications.onLogged('updateEmojiCustom', ({ emojiData }) => updateEmojiCustom(emojiData))
  Notifications.onLogged('deleteEmojiCustom', ({ emojiData }) => deleteEmojiCustom(emojiData))
}
