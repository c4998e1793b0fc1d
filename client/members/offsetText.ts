/**
 * Writes an offset from UTC, with 5.5 becoming (UTC +5.5).
 */
export const offsetText = (hours: number) => `(UTC ${hours > 0 ? '+' : ''}${hours})`
