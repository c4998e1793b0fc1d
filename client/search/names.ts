import type { TemplateName } from '../platform/templates'

/** The server's active search provider. */
export interface Provider {
  key: string
  /** The key of a text, which may hold markup. */
  description?: string
  icon: string
  resultTemplate: TemplateName
  suggestionItemTemplate: TemplateName
  supportsSuggestions?: boolean
  settings?: { PageSize?: number; GlobalSearchEnabled?: boolean; DefaultResultType?: string }
}

export interface Payload {
  searchAll?: boolean
  limit?: number
  resultType?: string
  start?: number
  rows?: number
}

interface Found<Entry> {
  docs?: Entry[]
  numFound?: number
  start?: number
}

/** Each provider has entries of its own. */
export interface SearchResult<Message = unknown, User = unknown, Room = unknown> {
  message?: Found<Message>
  user?: Found<User>
  room?: Found<Room>
}

export interface Suggestion {
  text: string
  type?: string
  /** Attached by the view that draws the suggestion. Returns the text to search for, if any. */
  action?(): string | undefined
}

interface Context {
  rid: string
  uid: string | null | undefined
}

declare module '../platform/methods' {
  interface Methods {
    'parlonetSearch.getProvider'(): Provider | undefined
    'parlonetSearch.search'(text: string, context: Context, payload: Payload): SearchResult
    'parlonetSearch.suggest'(text: string, context: Context, parentPayload: Payload, payload: Payload): Suggestion[]
    chatpalUtilsCreateKey(email: string): string | undefined
    chatpalUtilsGetTaC(language: string): string
  }
}

declare module '../platform/router' {
  interface Routes {
    'chatpal-admin': true
  }
}
