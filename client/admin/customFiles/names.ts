import type {} from '../../platform/methods'

/** What the form sends. All but `name`, `newFile` and a new file's `extension` come only with a stored record. */
export interface FileData {
  _id?: string
  name: string
  previousName?: string
  extension?: string
  previousExtension?: string
  newFile: boolean
}

type SoundData = FileData & { type?: string; random?: number }

/** The aliases as they were typed. */
type EmojiData = FileData & { aliases: string }

declare module '../../platform/methods' {
  interface Methods {
    /** Returns the sound's id. */
    insertOrUpdateSound(sound: SoundData): string
    uploadCustomSound(content: string, contentType: string, sound: SoundData): void
    deleteCustomSound(id: string): void
    insertOrUpdateEmoji(emoji: EmojiData): unknown
    uploadEmojiCustom(content: string, contentType: string, emoji: EmojiData): void
    deleteEmojiCustom(id: string): void
  }
}
