// The format in which apps describe the content of a message or a dialog.

export const BlockType = {
  SECTION: 'section',
  DIVIDER: 'divider',
  IMAGE: 'image',
  ACTIONS: 'actions',
  CONTEXT: 'context',
  INPUT: 'input',
} as const

export const TextObjectType = { MARKDOWN: 'mrkdwn', PLAINTEXT: 'plain_text' } as const

export const BlockElementType = {
  BUTTON: 'button',
  IMAGE: 'image',
  OVERFLOW_MENU: 'overflow',
  PLAIN_TEXT_INPUT: 'plain_text_input',
  STATIC_SELECT: 'static_select',
  MULTI_STATIC_SELECT: 'multi_static_select',
  DATE_PICKER: 'datepicker',
} as const

export const ButtonStyle = { PRIMARY: 'primary', DANGER: 'danger' } as const

export interface TextObject {
  type: string
  text: string
  emoji?: boolean
}

interface Option {
  text: TextObject
  value: string
}

export type Value = string | string[]

export interface Picture {
  imageUrl?: string
  altText?: string
}

/** Each type uses some of the fields. */
export interface BlockElement extends Picture {
  type: string
  /** The key of its value, its error and its actions. */
  actionId?: string
  blockId?: string
  appId?: string
  text?: TextObject
  value?: string
  style?: string
  groupId?: string
  options?: Option[]
  placeholder?: TextObject
  initialValue?: Value
  multiline?: boolean
}

/** Each type uses some of the fields. */
export interface Block extends Picture {
  type: string
  blockId?: string
  appId?: string
  text?: TextObject
  fields?: TextObject[]
  accessory?: BlockElement
  /** Only a context block holds texts. */
  elements?: (BlockElement | TextObject)[]
  label?: TextObject
  element?: BlockElement
}

/** Values by action id, by block id. */
export type ViewState = Record<string, Record<string, Value | undefined>>

/** Texts by action id. */
type Errors = Record<string, string>

/** The content of a dialog. */
export interface View {
  id: string
  title: TextObject
  blocks: Block[]
  close?: BlockElement
  submit?: BlockElement
  state?: ViewState
}

/** An app's answer to something that the user did. */
export interface Interaction {
  type?: string
  triggerId?: string
  appId?: string
  viewId?: string
  view?: View
  errors?: Errors
  mid?: string
}

export const isText = (item: { type?: unknown }): item is TextObject =>
  item.type === TextObjectType.PLAINTEXT || item.type === TextObjectType.MARKDOWN
