/*
 * Turns an import operation into the texts and failures that a history shows. The functions are
 * pure apart from looking up texts, and accept operations whose optional fields are missing.
 */
import { t } from '../../foundation/language/texts'
import type { ImportOperation } from './records'

// @texts importer_status_*
export const statusText = ({ status }: ImportOperation) =>
  status ? t(status.replace('importer_', 'importer_status_')) : ''

/** The server stores a file as "<time>_<user>_<its own name>". */
export const fileName = ({ file, user }: Pick<ImportOperation, 'file' | 'user'>) => {
  const marker = `_${user}_`
  // Cuts after the first marker: "170_ab12_my_ab12_export.zip" of user ab12 gives
  // "my_ab12_export.zip". A name without the marker is kept whole, and a missing file gives "".
  return file?.includes(marker) ? file.slice(file.indexOf(marker) + marker.length) : (file ?? '')
}

export const failedUsers = ({ fileData }: ImportOperation) =>
  fileData?.users?.filter((user) => user.is_email_taken || user.error) ?? []

export const hasErrors = (operation: ImportOperation) =>
  Boolean(operation.fileData && (failedUsers(operation).length > 0 || operation.errors?.length))

/**
 * Tries the message, then a code that is a string, and at last the JSON of the whole, so `{ error:
 * 5 }` reads `{"error":5}`.
 */
export const formatError = (error: unknown) => {
  if (!error) return ''
  if (typeof error !== 'object') return String(error)
  const { message, error: code } = error as { message?: unknown; error?: unknown }
  if (message) return String(message)
  return typeof code === 'string' ? code : JSON.stringify(error)
}

/** Cut, not rounded: it reads 100% only when all is done. */
export const completionRate = (completed: number, total: number) =>
  total > 0 ? `${Math.floor((10000 * completed) / total) / 100}%` : ''
