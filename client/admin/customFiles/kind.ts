import type { Component } from 'solid-js'
import type { Column } from '../../shell/lists/Table'
import type { ParlonetTabBar, TabButton, TabGroup } from '../../shell/TabBar'
import type { FileData } from './names'

/** A sound or an emoji, as the server lists it. */
export interface CustomFile {
  _id: string
  name: string
  extension: string
  aliases?: string[]
}

declare module '../../foundation/network/rest' {
  interface Endpoints {
    'GET v1/custom-sounds.list': { sounds: CustomFile[]; total: number }
    'GET v1/emoji-custom.all': { emojis: CustomFile[]; total: number }
  }
}

type Upload = (content: string, contentType: string) => Promise<unknown>

/** What differs between the page for sounds and the page for emoji. */
export interface Kind {
  /** Keys of texts. */
  texts: Record<'title' | 'file' | 'added' | 'updated' | 'deleteWarning' | 'deleted', string>
  searchId: string
  /** The group of the side panel's buttons, and another for the time that a record is chosen. */
  group: TabGroup
  chosenGroup?: TabGroup
  addButton: TabButton
  infoButton: TabButton
  secondColumn: () => Column<CustomFile>
  /** Stands above the name in the side panel. */
  Preview: Component<CustomFile>
  hasAliases?: boolean
  /** Guides the file chooser. `fileType` decides. */
  accept?: string
  fileType: RegExp
  selector: (pattern: { $regex: string; $options: string }) => object
  list: (params: { count: number; offset: number; query: object }) => Promise<{ rows: CustomFile[]; total: number }>
  /** Saves the record and returns the call that sends its file, or nothing if the server has not saved it. */
  save: (data: FileData, entered: { aliases: string; file?: File }) => Promise<Upload | undefined>
  /** Reports its own failure. */
  remove: (id: string) => Promise<unknown>
}

export interface PanelData {
  kind: Kind
  tabBar: ParlonetTabBar
  record?: CustomFile
  /** Loads the list again. */
  reload: () => void
}
