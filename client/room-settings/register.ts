import { MessageTypes } from '../foundation/chat/messageTypes'
import type { MessageRecord } from '../foundation/data/records'
import { t } from '../foundation/language/texts'
import { hasPermission } from '../foundation/users/permissions'
import { session } from '../platform/reactivity'
import { templatesFrom } from '../platform/templates'
import { TabBar, type TabGroup } from '../shell/TabBar'
import { followRoomAddress } from './roomAddress'

// @texts Channel Private_Group

const registerChangeMessages = () => {
  for (const subject of ['privacy', 'avatar', 'topic', 'announcement', 'description']) {
    const id = `room_changed_${subject}`
    const data = ({ msg, u }: MessageRecord) => ({
      user_by: u?.username,
      ...(subject === 'privacy'
        ? { room_type: t(msg) }
        : { [`room_${subject}`]: msg || `(${t('None').toLowerCase()})` }),
    })
    MessageTypes.registerType({ id, system: true, message: id, data })
  }
}

export const registerRoomSettings = () => {
  registerChangeMessages()
  followRoomAddress()

  templatesFrom(() => import('./info/RoomInfoPanel'), ['channelSettings'])
  templatesFrom(() => import('./notifications/NotificationsPanel'), ['pushNotificationsFlexTab'])
  templatesFrom(() => import('./mail/MailPanel'), ['mailMessagesInstructions'])
  templatesFrom(() => import('./prune/PrunePanel'), ['cleanHistory'])

  const groups: TabGroup[] = ['channel', 'group', 'direct']
  TabBar.addButton({
    id: 'channel-settings',
    groups: ['channel', 'group'],
    i18nTitle: 'Room_Info',
    icon: 'info-circled',
    template: 'channelSettings',
    order: 1,
  })
  TabBar.addButton({
    id: 'mail-messages',
    groups,
    i18nTitle: 'Mail_Messages',
    icon: 'mail',
    template: 'mailMessagesInstructions',
    order: 10,
    condition: () => hasPermission('mail-messages'),
  })
  TabBar.addButton({
    id: 'push-notifications',
    groups,
    i18nTitle: 'Notifications_Preferences',
    icon: 'bell',
    template: 'pushNotificationsFlexTab',
    order: 100,
  })
  TabBar.addButton({
    id: 'clean-history',
    groups,
    i18nTitle: 'Prune_Messages',
    icon: 'eraser',
    template: 'cleanHistory',
    order: 250,
    condition: () => hasPermission('clean-channel-history', session.get('openedRoom')),
  })
}
