/** Where an import stands, in the order of its life. */
export const ProgressStep = {
  NEW: 'importer_new',
  UPLOADING: 'importer_uploading',
  DOWNLOADING_FILE: 'importer_downloading_file',
  FILE_LOADED: 'importer_file_loaded',
  PREPARING_STARTED: 'importer_preparing_started',
  PREPARING_USERS: 'importer_preparing_users',
  PREPARING_CHANNELS: 'importer_preparing_channels',
  PREPARING_MESSAGES: 'importer_preparing_messages',
  USER_SELECTION: 'importer_user_selection',
  IMPORTING_STARTED: 'importer_importing_started',
  IMPORTING_USERS: 'importer_importing_users',
  IMPORTING_CHANNELS: 'importer_importing_channels',
  IMPORTING_MESSAGES: 'importer_importing_messages',
  IMPORTING_FILES: 'importer_importing_files',
  FINISHING: 'importer_finishing',
  DONE: 'importer_done',
  ERROR: 'importer_import_failed',
  CANCELLED: 'importer_import_cancelled',
} as const

export type Step = (typeof ProgressStep)[keyof typeof ProgressStep]

const steps = Object.values(ProgressStep)

const between = (first: Step, last: Step) => (step: Step | undefined) =>
  steps.slice(steps.indexOf(first), steps.indexOf(last) + 1).some((other) => other === step)

/** The file is on its way to the server. */
export const isWaiting = between(ProgressStep.NEW, ProgressStep.DOWNLOADING_FILE)

/** The server has the file, and reads it or waits for the selection. */
export const isPreparing = between(ProgressStep.FILE_LOADED, ProgressStep.USER_SELECTION)

export const isImporting = between(ProgressStep.IMPORTING_STARTED, ProgressStep.FINISHING)

export const hasFailed = between(ProgressStep.ERROR, ProgressStep.CANCELLED)
