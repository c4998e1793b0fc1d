import type { Selector } from '../../platform/store/selector'

export type SettingType =
  | 'action'
  | 'asset'
  | 'boolean'
  | 'code'
  | 'color'
  | 'font'
  | 'int'
  | 'language'
  | 'multiSelect'
  | 'password'
  | 'relativeUrl'
  | 'roomPick'
  | 'select'
  | 'string'

/** What tells the editor how to show a setting. */
export interface EditorFields {
  /** Keys of texts. */
  i18nLabel?: string
  i18nDescription?: string
  alert?: string
  actionText?: string
  /** The setting can be edited while each of these queries matches some setting. A text holds them as JSON. */
  enableQuery?: Selector | Selector[] | string
  blocked?: boolean
  readonly?: boolean
  disableReset?: boolean
  multiline?: boolean
  placeholder?: string
  autocomplete?: boolean
  /** How a colour is edited: "color" or "expression". */
  editor?: string
  allowedTypes?: string[]
  asset?: string
  fileConstraints?: { extensions?: string[] }
  /** The mode of the code editor. */
  code?: string
}

export interface SettingOption {
  key: string | number
  i18nLabel?: string
}

/** A setting, or the record that describes a group of them. */
export interface PrivateSetting extends EditorFields {
  _id: string
  type: SettingType | 'group'
  value?: unknown
  /** The default. */
  packageValue?: unknown
  group?: string
  section?: string
  sorter?: number
  values?: SettingOption[]
  _updatedAt?: Date
}

/** What the method of an action setting returns: the key of a text, and the values for it. */
export interface ActionResult {
  message: string
  params?: unknown[] | null
}

declare module '../../foundation/data/cachedCollections' {
  interface CachedCollections {
    'private-settings': PrivateSetting
  }
}
