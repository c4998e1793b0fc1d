// The values that the client and the server's apps engine must agree on. The stand-in imports them too.

/** Any other status counts as disabled. */
export const AppStatus = {
  AUTO_ENABLED: 'auto_enabled',
  MANUALLY_ENABLED: 'manually_enabled',
  MANUALLY_DISABLED: 'manually_disabled',
  COMPILER_ERROR_DISABLED: 'compiler_error_disabled',
  ERROR_DISABLED: 'error_disabled',
  INVALID_SETTINGS_DISABLED: 'invalid_settings_disabled',
} as const

export const isEnabledStatus = (status?: string) =>
  status === AppStatus.AUTO_ENABLED || status === AppStatus.MANUALLY_ENABLED

/** What the user did, as it is sent to an app. */
export const UIKitIncomingInteractionType = {
  BLOCK: 'block',
  VIEW_SUBMIT: 'view_submit',
  VIEW_CLOSED: 'view_closed',
} as const

export const UIKitIncomingInteractionContainerType = { MESSAGE: 'message', VIEW: 'view' } as const

/** What an app answers. */
export const UIKitInteractionType = {
  ERRORS: 'errors',
  MODAL_OPEN: 'modal_open',
  MODAL_UPDATE: 'modal_update',
  MODAL_CLOSE: 'modal_close',
} as const
