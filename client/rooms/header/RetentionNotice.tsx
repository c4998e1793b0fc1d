import { Show } from 'solid-js'
import { ChatRoom } from '../../foundation/data/collections'
import { shownLanguage, t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { Icon } from '../../shell/look/Icon'

const kinds: Record<string, 'Channels' | 'Groups' | 'DMs' | undefined> = { c: 'Channels', p: 'Groups', d: 'DMs' }

/** What is deleted from a room by itself, and after how many days; nothing if nothing is. */
const policyOf = (rid: string) => {
  const room = ChatRoom.findOne(rid, { fields: { t: 1, retention: 1 } })
  const kind = kinds[room?.t ?? '']
  if (!room || !settings.get('RetentionPolicy_Enabled')) return
  const own = room.retention ?? {}
  if (!(own.enabled ?? (kind && settings.get(`RetentionPolicy_AppliesTo${kind}`)))) return
  return own.overrideGlobal
    ? { days: own.maxAge ?? 0, filesOnly: own.filesOnly, excludePinned: own.excludePinned }
    : {
        days: (kind && settings.get(`RetentionPolicy_MaxAge_${kind}`)) ?? 0,
        filesOnly: settings.get('RetentionPolicy_FilesOnly'),
        excludePinned: settings.get('RetentionPolicy_ExcludePinned'),
      }
}

const warning = ({ filesOnly, excludePinned }: { filesOnly?: boolean; excludePinned?: boolean }) => {
  const scope = `${excludePinned ? 'Unpinned' : ''}${filesOnly ? 'FilesOnly' : ''}`
  return `RetentionPolicy_RoomWarning${scope && `_${scope}`}`
}

const inDays = (count: number) =>
  new Intl.NumberFormat(shownLanguage(), { style: 'unit', unit: 'day', unitDisplay: 'long' }).format(count)

/** Tells at the start of a room what has been deleted from it. */
export const RetentionNotice = (props: { rid: string }) => (
  <Show when={policyOf(props.rid)}>
    {(policy) => (
      <p class="start__purge-warning">
        <Icon name="warning" />
        {t(warning(policy()), { time: inDays(policy().days) })}
      </p>
    )}
  </Show>
)
