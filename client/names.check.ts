/** Never run: `tsc` fails when one of these mistakes starts to compile, or a type is lost. */
import { expectTypeOf } from 'vitest'
import type { MessageRecord, RoleRecord, RoomRecord } from './foundation/data/records'
import { callbacks, promises } from './foundation/hooks'
import { APIClient } from './foundation/network/rest'
import { Notifications, Streamer } from './foundation/network/streams'
import { settings } from './foundation/settings'
import { hasPermission, rolesStreamer } from './foundation/users/permissions'
import { getUserPreference } from './foundation/users/preferences'
import { session } from './platform/reactivity'
import { realtime } from './platform/realtime'
import { router } from './platform/router'
import { fillSlot, type TemplateName, type Templates } from './platform/templates'
import { call } from './shell/call'
import { Icon } from './shell/look/Icon'
import { TabBar } from './shell/TabBar'

declare const message: MessageRecord

expectTypeOf(call('getRoomById', 'general')).toEqualTypeOf<Promise<RoomRecord>>()
expectTypeOf(settings.get('Site_Name')).toEqualTypeOf<string | undefined>()
expectTypeOf(getUserPreference('ada', 'clockMode', 0)).toEqualTypeOf<number>()
expectTypeOf(session.get('openedRoom')).toEqualTypeOf<string | undefined>()
expectTypeOf(callbacks.run('beforeSaveMessage', message)).toEqualTypeOf<MessageRecord>()
expectTypeOf(APIClient.v1.get('roles.list')).resolves.toEqualTypeOf<{ roles: RoleRecord[] }>()
expectTypeOf(APIClient.get(`apps/${message._id}/logs?count=5`)).resolves.toEqualTypeOf<{ logs?: unknown }>()

// @ts-expect-error: no such method
call('hideRom', 'general')
// @ts-expect-error: an argument is missing
realtime.call('toggleFavorite', 'general')
// @ts-expect-error: a room's id is a string
realtime.apply('hideRoom', [7])
// @ts-expect-error: a stub of no method
realtime.stubs({ hideRom() {} })

// @ts-expect-error: no such setting
settings.get('Site_name')
// @ts-expect-error: no such setting
settings.onload(['Site_Name', 'Site_name'], () => {})
// @ts-expect-error: the value is a boolean
settings.set('Force_SSL', 'yes')

// @ts-expect-error: no such preference
getUserPreference('ada', 'clockmode')
// @ts-expect-error: no such preference
call('saveUserPreferences', { clockmode: 1 })

// @ts-expect-error: no such permission
hasPermission('edit-rom')

// @ts-expect-error: no such route
router.go('chanel')
// @ts-expect-error: a path begins with a slash
router.path('channel/general')
// @ts-expect-error: no page shows this group
TabBar.addGroup('video', ['chanel'])
// @ts-expect-error: the button would show nowhere
TabBar.addButton({ id: 'video', i18nTitle: 'Video Chat' })
// @ts-expect-error: the button has no title
TabBar.addButton({ id: 'video', groups: ['channel'] })

// @ts-expect-error: no such key
session.get('openRoom')
// @ts-expect-error: the value is a boolean
session.set('forceLogin', 'yes')

// @ts-expect-error: no such hook
callbacks.add('roomexit', () => {})
// @ts-expect-error: the message is missing
callbacks.run('afterSaveMessage')
// @ts-expect-error: what it returns would replace the message
callbacks.add('beforeSaveMessage', ({ msg }) => msg)
// @ts-expect-error: this hook belongs to `promises`
callbacks.add('onClientMessageReceived', (received) => received)
// @ts-expect-error: the next function would get no message
promises.add('onClientMessageReceived', () => {})

// @ts-expect-error: no such event
Notifications.onUser('mesage', () => {})
// @ts-expect-error: no room has this event
Notifications.onRoom('general', 'message', () => {})
// @ts-expect-error: it is told whether somebody is typing, not since when
Notifications.onRoom('general', 'typing', (_name, _since: Date) => {})
// @ts-expect-error: an argument is missing
Notifications.notifyRoom('general', 'typing', 'Ada')
// @ts-expect-error: no such stream
new Streamer('role')
// @ts-expect-error: no such event of this stream
rolesStreamer.on('role', () => {})

// @ts-expect-error: no such endpoint
APIClient.v1.get('users.inf')
// @ts-expect-error: it is not below "v1/"
APIClient.get('users.info')
// @ts-expect-error: it can't be deleted
APIClient.v1.delete('users.info')
// @ts-expect-error: an app has no such list, although `apps/${string}` would match
APIClient.get(`apps/${message._id}/log`)

// @ts-expect-error: no such icon
Icon({ name: 'stars' })

/** Templates that are declared under another name than their own. */
type Misnamed = { [N in TemplateName]: N extends NonNullable<Templates[N]['registeredAs']> ? never : N }[TemplateName]
expectTypeOf<Misnamed>().toBeNever()
// @ts-expect-error: nobody includes it
fillSlot('memberList', { view: () => null })
