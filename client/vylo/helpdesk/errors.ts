import type { RealtimeError } from '../../platform/realtime'

// @texts ZENDESK_CONFIG_* ZENDESK_RATE_LIMIT_EXCEEDED

/** The code of a connection that has become invalid. */
export const expired = 'ZENDESK_CONFIG_NOT_VALID_ANYMORE'

/** The key of a failure's text. */
export const codeOf = (failure: unknown) => String((failure as RealtimeError).error ?? (failure as Error).message)

export const isExpired = (failure: unknown) => Boolean(failure) && codeOf(failure) === expired
