import dayjs, { type Dayjs } from 'dayjs/esm'
import { handleError } from '../../../shell/errors'

type Unit = 'day' | 'week' | 'month'

export interface DateRange {
  /** A preset's name, "custom", or the unit of a range that was reached by stepping. */
  value: string
  from: Dayjs
  to: Dayjs
}

export const presets: { value: string; label: string; unit: Unit; back: number }[] = [
  { value: 'today', label: 'Today', unit: 'day', back: 0 },
  { value: 'yesterday', label: 'Yesterday', unit: 'day', back: 1 },
  { value: 'this-week', label: 'This_week', unit: 'week', back: 0 },
  { value: 'prev-week', label: 'Previous_week', unit: 'week', back: 1 },
  { value: 'this-month', label: 'This_month', unit: 'month', back: 0 },
  { value: 'prev-month', label: 'Previous_month', unit: 'month', back: 1 },
]

const presetOf = (value: string) => presets.find((preset) => preset.value === value)

/** A single day ends where it starts, as a typed one does. */
const around = (time: Dayjs, unit: Unit) => ({
  from: time.startOf(unit),
  to: unit === 'day' ? time.startOf(unit) : time.endOf(unit),
})

export const presetRange = (value: string): DateRange => {
  const { unit, back } = presetOf(value)!
  return { value, ...around(dayjs().subtract(back, unit), unit) }
}

const checkDaterangeValue = (value: string, from: Dayjs, to: Dayjs) =>
  presets.map((preset) => presetRange(preset.value)).find((range) => range.from.isSame(from) && range.to.isSame(to))
    ?.value ?? value

const refuse = (error: string) => void handleError({ error, details: { errorTitle: 'Invalid_dates' } })

/** Returns nothing for a range that is refused, and tells the user why. */
export const setDateRange = (value: string, from: Dayjs, to: Dayjs): DateRange | undefined => {
  if (!from.isValid() || !to.isValid()) return refuse('Error_in_custom_dates')
  if (from.isAfter(dayjs())) return refuse('Start_date_incorrect')
  if (to.isBefore(from)) return refuse('End_date_incorrect')
  return { value: checkDaterangeValue(value, from, to), from, to }
}

export const hasPrevious = ({ value }: DateRange) => value !== 'custom'
export const hasNext = (range: DateRange) => hasPrevious(range) && presetOf(range.value)?.back !== 0

/** The day, week or month before or after. A custom range has none. */
export const updateDateRange = (range: DateRange, direction: 1 | -1) => {
  const unit = presetOf(range.value)?.unit ?? (range.value as Unit)
  const { from, to } = around(range.from.add(direction, unit), unit)
  return setDateRange(unit, from, to)
}
