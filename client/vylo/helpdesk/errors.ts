import type { RealtimeError } from '../../platform/realtime'

// @texts ZENDESK_CONFIG_* ZENDESK_RATE_LIMIT_EXCEEDED

/** The key of a failure's text. */
export const codeOf = (failure: unknown) => String((failure as RealtimeError).error ?? (failure as Error).message)

export const isExpired = (failure: unknown) => codeOf(failure) === 'ZENDESK_CONFIG_NOT_VALID_ANYMORE'
