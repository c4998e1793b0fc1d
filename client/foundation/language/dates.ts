import dayjs, { type Dayjs } from 'dayjs/esm'
import calendar from 'dayjs/esm/plugin/calendar'
import localizedFormat from 'dayjs/esm/plugin/localizedFormat'
import { accounts } from '../../platform/accounts'
import { autorun, computed, ReactiveVar } from '../../platform/reactivity'
import { settings } from '../settings'
import { getUserPreference } from '../users/preferences'
import { shownLanguage, t } from './texts'

dayjs.extend(calendar)
dayjs.extend(localizedFormat)

/** The day of the month with its ending, as in "27th". Some languages put it in brackets, as a literal text. */
const ordinal = (date: Dayjs) => {
  const day = date.date()
  return String(dayjs.Ls[date.locale()]?.ordinal?.(day) ?? day).replace(/[[\]]/g, '')
}

dayjs.extend((_options, { prototype }) => {
  const { format } = prototype
  // Settings write the whole year as "Y".
  prototype.format = function (pattern) {
    return format.call(
      this,
      pattern?.replace(/\[[^\]]*\]|Do|Y+/g, (part) =>
        part === 'Do' ? `[${ordinal(this)}]` : part === 'Y' ? 'YYYY' : part,
      ),
    )
  }
})

/** Follows the interface language once its date locale has loaded. */
export const dateLanguage = new ReactiveVar('en')

const followLanguage = async () => {
  const wanted = shownLanguage()
  const locale = wanted === 'en' ? wanted : await (await import('./dateLocales')).fetchDateLocale(wanted)
  if (wanted !== shownLanguage()) return
  dayjs.locale(locale ?? 'en')
  dateLanguage.set(wanted)
}

/** Ticks every minute, to refresh relative times. */
const minute = new ReactiveVar(0)

/** The present day as `toDateString` writes it. Reactive. */
export const today = computed(() => {
  minute.get()
  return new Date().toDateString()
})

/** Whoever travels goes on in the same page. */
export const timeZone = computed(() => {
  minute.get()
  return new Date().getTimezoneOffset()
})

export const startDates = () => {
  setInterval(() => minute.set(Date.now()), 60_000)
  autorun(() => {
    followLanguage().catch(console.error)
  })
}

/** The time format for the user's clock preference. Without one, the server's formats apply. */
const clock = computed((): string | undefined => {
  const clocks: Record<number, string> = { 1: 'h:mm A', 2: 'H:mm' }
  return clocks[getUserPreference(accounts.userId(), 'clockMode', 0)]
})

const timeFormat = () => clock() ?? (settings.get('Message_TimeFormat') || 'LT')

const format = (date: Date, pattern: string) => {
  dateLanguage.get()
  timeZone()
  return dayjs(date).format(pattern)
}

/** Cached, because consecutive messages are mostly from the same day. */
let lastDay = { key: '', text: '' }

/** Formats dates in the user's language. Reactive. */
export const DateFormat = {
  /** In a pattern of the date library, such as "LLL". */
  format,

  formatTime: (date: Date) => format(date, timeFormat()),

  formatDateAndTime: (date: Date) =>
    format(date, clock() ? `MMMM D, Y ${clock()}` : settings.get('Message_TimeAndDateFormat') || 'LLL'),

  formatToTheSecond: (date: Date) => format(date, 'L LTS'),

  formatDate(date: Date) {
    const pattern = settings.get('Message_DateFormat') || 'LL'
    const key = `${dateLanguage.get()} ${timeZone()} ${pattern} ${date.toDateString()}`
    if (key !== lastDay.key) lastDay = { key, text: format(date, pattern) }
    return lastDay.text
  },

  /** A length of time in one unit, such as "30 days". */
  duration: (count: number, unit: 'day' | 'month' | 'year') =>
    new Intl.NumberFormat(shownLanguage(), { style: 'unit', unit, unitDisplay: 'long' }).format(count),

  /** The time for today, the weekday within the last week, otherwise the date. Updates as time passes. */
  timeAgo(date: Date) {
    dateLanguage.get()
    minute.get()
    return dayjs(date).calendar(undefined, {
      sameDay: timeFormat(),
      lastDay: `[${t('yesterday')}]`,
      lastWeek: 'dddd',
      sameElse: dayjs().diff(date, 'year', true) < 1 ? 'MMM D' : 'MMM D YYYY',
    })
  },
}
