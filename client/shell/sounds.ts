import { mirror } from '../foundation/data/mirror'
import { Notifications } from '../foundation/network/streams'
import { passing, record } from '../platform/checks'
import { pathOnServer, phoneShell } from '../platform/host'
import { Dependency } from '../platform/reactivity'
import { realtime } from '../platform/realtime'

export interface SoundRecord {
  _id: string
  name?: string
  extension: string
  src?: string
  /** Changes with each upload, so that no cache serves the old file. */
  random?: number
}

const checkSound = record<SoundRecord>([], ['_id', 'extension'])

const builtIn = ['Beep', 'Chelle', 'Ding', 'Droplet', 'Highbell', 'Seasons'].map((name) => {
  const _id = name.toLowerCase()
  return { _id, name, extension: 'mp3', src: `sounds/${_id}.mp3` }
})

const sounds = new Map<string, SoundRecord>()
const players = new Map<string, HTMLAudioElement>()
const changed = new Dependency()

/** Browsers play nothing before the first click or key, so the files need not compete with the first room. */
let isPageUsed = false

const onFirstUse = () => {
  isPageUsed = true
  for (const player of players.values()) player.preload = 'auto'
  changed.changed()
}

const unload = (id: string) => {
  players.get(id)?.remove()
  players.delete(id)
}

const preload = (id: string, src: string) => {
  // It may be playing.
  if (players.get(id)?.getAttribute('src') === src) return
  unload(id)
  const player = Object.assign(new Audio(), { id, preload: isPageUsed ? 'auto' : 'none', src })
  players.set(id, player)
  document.body.append(player)
}

const byName = ({ name: a }: SoundRecord, { name: b }: SoundRecord) => {
  if (a === undefined || b === undefined) return Number(a === undefined) - Number(b === undefined)
  return Number(a > b) - Number(a < b)
}

/** The notification sounds: the built-in ones, and those that administrators have uploaded. */
export const CustomSounds = {
  /** An unknown id, such as "none", plays nothing. */
  play(id: string, { volume = 1, loop = false } = {}) {
    const player = players.get(id)
    if (!player) return
    Object.assign(player, { volume, loop })
    player.play().catch(() => {})
  },

  /** For what has to be heard in the end: changes with the sounds, and once the browser lets the page play. */
  dependOnPlayable: () => changed.depend(),

  /** Pauses and rewinds. */
  stop(id: string) {
    const player = players.get(id)
    if (!player) return
    player.pause()
    player.currentTime = 0
  },

  add(sound: SoundRecord) {
    if (phoneShell) return
    const src = sound.src ?? CustomSounds.getURL(sound)
    sounds.set(sound._id, { ...sound, src })
    preload(sound._id, src)
    changed.changed()
  },

  update: (sound: SoundRecord) => CustomSounds.add(sounds.has(sound._id) ? { ...sound, src: undefined } : sound),

  remove({ _id }: Pick<SoundRecord, '_id'>) {
    if (!sounds.delete(_id)) return
    unload(_id)
    changed.changed()
  },

  getURL: ({ _id, extension, random = 0 }: SoundRecord) =>
    pathOnServer(`custom-sounds/${_id}.${extension}?_dc=${random}`),

  /** Sorted by name. Reactive. The defaults "chime" and "door" can be played, but are not listed. */
  getList() {
    changed.depend()
    return [...sounds.values()].sort(byName)
  },
}

export const startSounds = () => {
  // To a browser, a finger has done nothing until it is lifted.
  for (const type of ['pointerdown', 'click', 'keydown']) {
    addEventListener(type, onFirstUse, { once: true, capture: true })
  }
  for (const id of ['chime', 'door']) preload(id, `sounds/${id}.mp3`)
  for (const sound of builtIn) CustomSounds.add(sound)
  mirror(
    () => realtime.call('listCustomSounds'),
    (answer) => {
      const uploaded = passing(checkSound, answer)
      const kept = new Set([...builtIn, ...uploaded].map(({ _id }) => _id))
      for (const sound of sounds.values()) if (!kept.has(sound._id)) CustomSounds.remove(sound)
      for (const sound of uploaded) CustomSounds.add(sound)
    },
  )
  Notifications.onAll('updateCustomSound', ({ soundData }) => CustomSounds.update(soundData))
  Notifications.onAll('deleteCustomSound', ({ soundData }) => CustomSounds.remove(soundData))
}
