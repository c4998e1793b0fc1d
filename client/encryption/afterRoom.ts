/*
 * Adds the encryption page to the account menu and two buttons to the tab bar, one that switches a
 * room's encryption and one that opens the OTR panel. Conditions and actions are functions, so
 * settings and the open room are read when they run, not at registration.
 */
import { accountMenu } from '../account/accountMenu'
import { ChatRoom } from '../foundation/data/collections'
import { settings } from '../foundation/settings'
import { hasAllPermission } from '../foundation/users/permissions'
import { session } from '../platform/reactivity'
import { templatesFrom } from '../platform/templates'
import { setEncrypted } from '../rooms/confidential'
import { TabBar } from '../shell/TabBar'
import { otr } from './register'

const openRoom = () => ChatRoom.findOne(session.get('openedRoom'), { fields: { t: 1, encrypted: 1 } })

export const registerEncryptionAfterRoom = () => {
  templatesFrom(() => import('./e2e/AccountEncryption'), ['accountEncryption'])
  accountMenu.add({
    id: 'encryption',
    order: 40,
    name: 'Encryption',
    icon: 'key',
    condition: () => Boolean(settings.get('E2E_Enable')),
  })
  templatesFrom(() => import('./otr/OtrPanel'), ['otrFlexTab'])
  TabBar.addButton({
    id: 'e2e',
    groups: ['direct', 'group'],
    i18nTitle: 'E2E',
    icon: 'key',
    order: 10,
    class: () => openRoom()?.encrypted && 'enabled',
    condition() {
      const room = settings.get('E2E_Enable') && openRoom()
      // An unencrypted room gets the button only if its type is "d" or "p". An encrypted one
      // passes whatever its type, so it can be switched back.
      if (!room || !(room.encrypted || ['d', 'p'].includes(room.t))) return false
      return hasAllPermission('edit-room', room._id)
    },
    action() {
      // Read again at the press, so the switch starts from the current state.
      const room = openRoom()
      if (room) setEncrypted(room._id, !room.encrypted).catch(() => {})
    },
  })
  TabBar.addButton({
    id: 'otr',
    groups: ['direct'],
    i18nTitle: 'OTR',
    icon: 'key',
    template: 'otrFlexTab',
    order: 11,
    condition: () => Boolean(otr()?.isEnabled()),
  })
}
