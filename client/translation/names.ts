import type { MessageRecord } from '../foundation/data/records'

export interface SupportedLanguage {
  language: string
  name?: string
}

export type TranslationField = 'autoTranslate' | 'autoTranslateLanguage'

declare module '../platform/methods' {
  interface Methods {
    /** The names come in the given language. */
    'autoTranslate.getSupportedLanguages'(language: string): SupportedLanguage[]
    'autoTranslate.saveSettings'(
      rid: string,
      field: TranslationField,
      value: string,
      options: { defaultLanguage: string },
    ): void
    /** The translation arrives later, as a change of the message. */
    'autoTranslate.translateMessage'(message: MessageRecord, language: string): void
  }
}

declare module '../foundation/users/permissions' {
  interface Permissions {
    'auto-translate': true
  }
}
