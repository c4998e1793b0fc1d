/*
 * Unpacks the table into lookups by name and by character as the module loads. A pass over the
 * sections takes one character from the steps for each word and adds skin tones where marked; the
 * flags follow, built from country codes. Words and steps must keep the same order, or the
 * characters after a gap get wrong names.
 */
import table from 'virtual:emoji-table'

/** The standard emoji, as a table lists them that is small to load. The visitor widget reads it too. */

export const emojisByCategory: Record<string, string[]> = {}
export const toneList: Record<string, 1> = {}
/** By name, without its colons. */
export const characters = new Map<string, string>()
/**
 * By character without variation selectors; the first name added wins.
 */
export const names = new Map<string, string>()
export const later = new Set<string>()

/** Variation selectors are ignored in lookups. */
export const bare = (character: string) => character.replaceAll('\uFE0F', '')

const add = (character: string, known: string[], isLater = false) => {
  if (!names.has(bare(character))) names.set(bare(character), known[0])
  for (const name of known) {
    if (characters.has(name)) continue
    characters.set(name, character)
    if (isLater) later.add(`:${name}:`)
  }
}

const withTone = (character: string, tone: number) => {
  const [first, ...rest] = character
  // Tone 1 gives U+1F3FB. The modifier takes the place of a variation selector behind the first
  // code point.
  return first + String.fromCodePoint(0x1f3fa + tone) + rest.join('').replace(/^\uFE0F/, '')
}

const steps = table.steps.split(' ').values()
let codePoint = 0
const nextCharacter = () =>
  steps.next().value!.replace(/^-?\d+/, (step) => {
    // Steps are differences: "128512 1" gives 😀, then 😁.
    codePoint += Number(step)
    return String.fromCodePoint(codePoint)
  })

for (const [section, words] of Object.entries(table.sections)) {
  const isLater = section === 'later'
  if (!isLater) emojisByCategory[section] = []
  for (const word of words.split(' ')) {
    const known = word.split(',')
    const character = nextCharacter()
    // A trailing comma, as in "a,b,", marks an emoji with skin tones.
    const hasTones = known.at(-1) === ''
    if (hasTones) known.pop()
    emojisByCategory[section]?.push(known[0])
    add(character, known, isLater)
    if (!hasTones) continue
    if (!isLater) toneList[known[0]] = 1
    for (const tone of [1, 2, 3, 4, 5]) {
      const inTone = known.map((name) => `${name}_tone${tone}`)
      add(withTone(character, tone), inTone, isLater)
    }
  }
}
for (const code of table.countries.split(' ')) {
  // "at" becomes U+1F1E6 U+1F1F9.
  const letters = [...code].map((letter) => letter.charCodeAt(0) - 97 + 0x1f1e6)
  emojisByCategory.flags.push(`flag_${code}`)
  add(String.fromCodePoint(...letters), [`flag_${code}`, code])
}
