/*
 * Follows the room address, then announces four panels and gives each a button in the tab bar. The
 * template name ties the two together: a button's `template` must equal a name passed to
 * `templatesFrom`, whose module is fetched when that name is first drawn.
 */
import { hasPermission } from '../foundation/users/permissions'
import { session } from '../platform/reactivity'
import { templatesFrom } from '../platform/templates'
import { TabBar, type TabGroup } from '../shell/TabBar'
import { followRoomAddress } from './roomAddress'

export const registerRoomSettingsAfterRoom = () => {
  followRoomAddress()

  templatesFrom(() => import('./info/RoomInfoPanel'), ['channelSettings'])
  templatesFrom(() => import('./notifications/NotificationsPanel'), ['pushNotificationsFlexTab'])
  templatesFrom(() => import('./mail/MailPanel'), ['mailMessagesInstructions'])
  templatesFrom(() => import('./prune/PrunePanel'), ['cleanHistory'])

  // Room settings leave out `direct`, so that button lists its own groups.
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
    // As a function, this reads the opened room at each call, not once at registration.
    condition: () => hasPermission('clean-channel-history', session.get('openedRoom')),
  })
}
