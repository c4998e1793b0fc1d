/*
 * Turns raw figures into display text. Numbers get US separators in every language, while the
 * words for days to seconds come from the translations.
 */
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'

const formatNumber = (number: number, decimals = 2) =>
  number.toLocaleString('en-US', { minimumFractionDigits: decimals, maximumFractionDigits: decimals })

const units = ['bytes', 'kB', 'MB', 'GB']

export const formatMemorySize = (bytes: unknown) => {
  if (typeof bytes !== 'number') return null
  // Picks the first unit whose successor the size doesn't reach: 1536 is under 1024 ** 2, so order
  // 1 gives 1536 / 1024 = 1.50 kB. From 1024 ** 3 up nothing matches, and GB serves for all larger
  // sizes.
  const order = [0, 1, 2].find((power) => bytes < 1024 ** (power + 1)) ?? 3
  return `${formatNumber(bytes / 1024 ** order, order === 0 ? 0 : 2)} ${units[order]}`
}

export const formatDate = (date: Date | string | undefined) => (date ? DateFormat.format(new Date(date), 'LLL') : null)

export const formatHumanReadableTime = (seconds = 0) => {
  // Each count after the days is taken from the remainder of the larger unit and keeps its
  // fraction: 90,061 % 86,400 = 3661, and 3661 / 3600 is about 1.02 hours.
  const parts = [
    [seconds / 86_400, `${t('days')}, `],
    [(seconds % 86_400) / 3600, `${t('hours')}, `],
    [(seconds % 3600) / 60, `${t('minutes')}, `],
    [seconds % 60, t('seconds')],
  ] as const
  return parts.map(([count, unit]) => (count >= 1 ? `${Math.floor(count)} ${unit}` : '')).join('')
}

export const formatCPULoad = (loads: number[] | undefined) =>
  loads
    ?.slice(0, 3)
    .map((load) => formatNumber(load))
    .join(', ') ?? null
