import type { RoomRecord } from '../foundation/data/records'
import { DateFormat } from '../foundation/language/dates'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'

// @texts RetentionPolicy_RoomWarning*

const kinds: Record<string, 'Channels' | 'Groups' | 'DMs' | undefined> = { c: 'Channels', p: 'Groups', d: 'DMs' }

/** The server's policy of automatic pruning for a type of room. Reactive. */
export const globalRetention = (type: string) => {
  const kind = kinds[type]
  return {
    enabled: Boolean(kind && settings.get(`RetentionPolicy_AppliesTo${kind}`)),
    maxAge: (kind && settings.get(`RetentionPolicy_MaxAge_${kind}`)) ?? 30,
    filesOnly: settings.get('RetentionPolicy_FilesOnly'),
    excludePinned: settings.get('RetentionPolicy_ExcludePinned'),
  }
}

const daysOfYear = 365.25

/** A number of days in the largest unit that fits, rounded. */
const spokenAge = (days: number) => {
  const months = Math.round((days / daysOfYear) * 12)
  if (days < 31) return DateFormat.duration(days, 'day')
  return months < 12 ? DateFormat.duration(months, 'month') : DateFormat.duration(Math.round(days / daysOfYear), 'year')
}

/** Describes what is pruned in a room, if anything. Reactive. */
export const retentionWarning = (room: Pick<RoomRecord, 't' | 'retention'>) => {
  const [own, global] = [room.retention ?? {}, globalRetention(room.t)]
  if (!settings.get('RetentionPolicy_Enabled') || !(own.enabled ?? global.enabled)) return
  const { maxAge, filesOnly, excludePinned } = own.overrideGlobal ? own : global
  const scope = `${excludePinned ? 'Unpinned' : ''}${filesOnly ? 'FilesOnly' : ''}`
  return t(`RetentionPolicy_RoomWarning${scope && `_${scope}`}`, { time: spokenAge(maxAge ?? global.maxAge) })
}
