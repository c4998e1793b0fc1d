import type {} from '../../foundation/settings'
import type {} from '../../platform/methods'

declare module '../../platform/methods' {
  interface Methods {
    /** `query` is the JSON text of a selector of users, or empty. */
    'Mailer.sendMail'(from: string, subject: string, body: string, dryrun: '1' | undefined, query: string): void
    'Mailer:unsubscribe'(userId: string, createdAt: string): void
  }
}

declare module '../../foundation/settings' {
  interface Settings {
    From_Email: string
  }
}
