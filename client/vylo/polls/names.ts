/**
 * Describes a poll as a message carries it, and adds that field and the voting method to the
 * client's shared declarations.
 */
export interface Choice {
  id: string
  value: string
  /** Who voted for it. Absent until somebody has. */
  usernames?: string[]
}

export interface Poll {
  question: string
  choices: Choice[]
  duration?: { hours: number; minutes: number }
}

declare module '../../foundation/data/records' {
  interface MessageRecord {
    poll?: Poll
  }
}

declare module '../../platform/methods' {
  interface Methods {
    setVote(messageId: string, choiceId: string): void
  }
}
