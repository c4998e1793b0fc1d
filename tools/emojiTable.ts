import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

interface Emoji {
  emoji: string
  hexcode: string
  group?: number
  subgroup?: number
  version: number
  skins?: { hexcode: string; tone?: number | number[]; version: number }[]
}

type Entry = [names: string, character: string]

const read = (path: string) =>
  JSON.parse(readFileSync(new URL(`../node_modules/emojibase-data/${path}.json`, import.meta.url), 'utf8'))

/** The picker's sections, in the order of the data's groups, and the parts of groups that people look for elsewhere. */
const groups = ['people', 'people', '', 'nature', 'food', 'travel', 'activity', 'objects', 'symbols', 'flags']
const elsewhere: Record<string, string> = {
  heart: 'symbols',
  'person-sport': 'activity',
  'sky-weather': 'nature',
  'skin-tone': 'modifier',
  'hair-style': 'people',
}

/** The Unicode version that servers know. */
const offeredVersion = 11

/** Typed with a variation selector these are emoji too, though no list has them. */
const plain = ['zero', 'one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine']
  .map((name, digit): Entry => [`digit_${name}`, `${digit}\uFE0F`])
  .concat([
    ['pound_symbol', '#\uFE0F'],
    ['asterisk_symbol', '*\uFE0F'],
  ])

/** Writes the first code point of each as its distance from the one before, which is mostly 1. */
const asSteps = (characters: string[]) =>
  characters.map(([first, ...rest], index) => {
    const step = first!.codePointAt(0)! - (characters[index - 1]?.codePointAt(0) ?? 0)
    return `${step}${rest.join('')}`
  })

/**
 * The emoji by section, each a word of names joined by commas. A comma at the end says that it comes in five skin tones.
 * The last section, "later", holds what is newer than the offered version. The characters follow apart, in the same
 * order, and flags of countries as their codes alone: that compresses best.
 */
const table = () => {
  const names: Record<string, string | string[]> = read('en/shortcodes/joypixels')
  const { subgroups } = read('meta/groups')
  const namesOf = (hexcode: string) => [names[hexcode] ?? []].flat()
  const sections: Record<string, Entry[]> = {}
  const countries: string[] = []

  for (const { emoji, hexcode, group, subgroup, version, skins = [] } of read('en/data') as Emoji[]) {
    const light = skins.find(({ tone }) => tone === 1)
    const hasTones = (name: string) => light !== undefined && namesOf(light.hexcode).includes(`${name}_tone1`)
    // The name that comes in skin tones leads.
    const known = namesOf(hexcode).sort((a, b) => Number(hasTones(b)) - Number(hasTones(a)))
    if (!known[0]) continue
    const country = /^flag_(..)$/.exec(known[0])?.[1]
    if (country) {
      countries.push(country)
      continue
    }
    const add = (section: string, ending = '') => {
      sections[section] ??= []
      sections[section].push([known.join(',') + ending, emoji])
    }
    const usual = group === undefined ? 'regional' : (elsewhere[subgroups[subgroup!]] ?? groups[group]!)
    const section = version > offeredVersion ? 'later' : usual
    if (!hasTones(known[0])) add(section)
    else if (light!.version <= offeredVersion) add(section, ',')
    else {
      if (section === usual) add(section)
      add('later', ',')
    }
  }
  sections.symbols!.push(...plain)
  const { later, ...offered } = sections
  const inOrder = { ...offered, later: later! }
  const words = Object.entries(inOrder).map(([section, entries]) => [section, entries.map(([word]) => word).join(' ')])
  const characters = Object.values(inOrder).flatMap((entries) => entries.map(([, character]) => character))
  return { sections: Object.fromEntries(words), countries: countries.join(' '), steps: asSteps(characters).join(' ') }
}

const id = 'virtual:emoji-table'

/** Makes the module `virtual:emoji-table` from a general data set, of which the page needs a small part. */
export const emojiTable = (): Plugin => ({
  name: 'emoji-table',
  resolveId: (source) => (source === id ? `\0${id}` : undefined),
  load: (source) => (source === `\0${id}` ? `export default ${JSON.stringify(table())}` : undefined),
})
