import { type EmojiPackage, emoji } from '../../foundation/chat/emoji'
import { escapeRegExp } from '../../platform/escapeRegExp'
import { escapeHTML, unescapeHTML } from '../../platform/markup'
import { inText } from '../text/rendering'
import { bare, characters, emojisByCategory, later, names, toneList } from './emojiByName'
import { emoticons } from './emoticons'
import { replaceNames } from './replaceNames'

/** The standard emoji, rendered with the system's font. */

const titles: Record<string, string> = {
  people: 'Smileys_and_People',
  nature: 'Animals_and_Nature',
  food: 'Food_and_Drink',
  activity: 'Activity',
  travel: 'Travel_and_Places',
  objects: 'Objects',
  symbols: 'Symbols',
  flags: 'Flags',
}

/** Matches characters that are emoji by default, and others followed by a variation selector or a skin tone. */
const pictures = new RegExp(
  String.raw`(?:\p{RI}\p{RI}|[\d#*]\uFE0F\u20E3?|\p{Emoji_Presentation}\uFE0F?|\p{ExtPict}(?:\uFE0F|\p{Emoji_Modifier}))` +
    String.raw`[\p{Emoji_Modifier}\u{E0020}-\u{E007F}]*(?:\u200D\p{ExtPict}[\uFE0F\p{Emoji_Modifier}]*)*`,
  'gu',
)
const sprite = (character: string, title?: string) =>
  `<span class="emoji-sprite"${title ? ` title="${title}"` : ''}>${character}</span>`
const picture = (character: string) => {
  const name = names.get(bare(character))
  return sprite(character, name && `:${name}:`)
}

/** What begins or ends a line, a quote, an item or a cell. */
const edge = '</?(?:br|p|h\\d|[ou]l|li|t[dhr]|blockquote)\\b[^<>]*>'

/**
 * An emoticon between white space or edges, with what is before it, or any tag, to be passed over. A quote begins behind
 * its mark.
 */
const typedFaces = new RegExp(
  `(^|\\s|${edge}|&gt; ?</span>)(?=\\S?[^A-Za-z\\d\\s])(${[...emoticons.keys()].map((face) => escapeRegExp(escapeHTML(face))).join('|')})(?=\\s|$|[!,.?]|${edge})|<[^<>]*>`,
  'g',
)

const drawFaces = (html: string) =>
  html.replace(typedFaces, (found, before, face) =>
    face ? before + sprite(emoticons.get(unescapeHTML(face))!, face) : found,
  )

/** In a text, a custom emoji overrides only a later one of the same name. */
const characterOf = (name: string) =>
  later.has(`:${name}:`) && emoji.list[`:${name}:`]?.emojiPackage === 'emojiCustom' ? undefined : characters.get(name)

const drawText = (text: string) => {
  const named = text.includes(':') ? replaceNames(text, characterOf) : text
  return /[^\0-\u1FFF]/.test(named) ? named.replace(pictures, picture) : named
}

/** A quick test that skips the many texts without a short name, emoticon or emoji character. */
const likely = /:\S|(?:^|[\s>])(?:[;=\\]|\S[-)_;=]|D:|\(y|&#39;=)|[^\0-\u1FFF]/

const draw = (html: string) => {
  if (!likely.test(html)) return html
  const drawn = inText(html, drawText)
  return emojiStandard.ascii ? drawFaces(drawn) : drawn
}

export const emojiStandard: EmojiPackage = {
  emojiCategories: Object.entries(titles).map(([key, i18n]) => ({ key, i18n })),
  emojisByCategory,
  toneList,
  later,
  render: draw,
  renderPicker: (code) => characterOf(code.slice(1, -1)) && draw(code),
  asciiList: emoticons,
  ascii: true,
}

emoji.packages.base.render = draw
emoji.packages.emojiStandard = emojiStandard
const entry = { emojiPackage: 'emojiStandard' }
// A custom emoji may already have this name.
for (const name of characters.keys()) emoji.list[`:${name}:`] ??= entry
