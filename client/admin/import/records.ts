import type { Step } from './steps'

export interface ImportedUser {
  user_id: string
  username: string
  email?: string
  is_bot?: boolean
  is_deleted?: boolean
  is_email_taken?: boolean
  /** Why it was not imported, in whatever form the importer chose. */
  error?: unknown
}

export interface ImportedChannel {
  channel_id: string
  name: string
  is_archived?: boolean
  is_private?: boolean
}

/** What the server has found in the file. */
export interface ImportFileData {
  users: ImportedUser[]
  channels: ImportedChannel[]
  message_count: number
}

export interface FailedMessage {
  msg?: { id?: string; userId?: string; ts?: string }
  error?: { error?: string; message?: string; details?: { method?: string } }
}

/** One run of an importer. */
export interface ImportOperation {
  _id: string
  /** Whether it is the current one, which can be continued or watched. */
  valid?: boolean
  status?: Step
  importerKey: string
  type?: string
  _updatedAt?: string
  user?: string
  file?: string | null
  count?: Partial<Record<'users' | 'channels' | 'messages' | 'total' | 'completed', number>>
  fileData?: { users?: ImportedUser[] }
  errors?: FailedMessage[]
}

export interface Progress {
  key?: string
  step?: Step
  count?: { completed?: number; total?: number }
  /** How much of the file is read, in percent. */
  rate?: number
}
