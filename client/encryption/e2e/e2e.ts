import { createRoot } from 'solid-js'
import {
  CachedChatRoom,
  CachedChatSubscription,
  ChatMessage,
  ChatSubscription,
} from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { Notifications } from '../../foundation/network/streams'
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { escapeHTML } from '../../platform/markup'
import { autorun, computed, nonreactive, ReactiveVar, session, until } from '../../platform/reactivity'
import { router } from '../../platform/router'
import type { Outgoing } from '../../rooms/composer/slashCommand'
import { isEncrypted } from '../../rooms/confidential'
import { decryptLater } from '../../rooms/history/decryptLater'
import { Layout } from '../../shell/layoutSwitch'
import { lostByLogout } from '../../shell/login/logOut'
import { toast } from '../../shell/overlays/toasts'
import { hasCryptography, isFromSender } from '../encodings'
import { closeAlert, showBanners, tellUnavailable } from './banners'
import { E2ERoom } from './E2ERoom'
import { UserKeys } from './UserKeys'

/** How long a message waits for the room's key before its text returns to the box, in ms. */
const keyPatience = 10_000

const userKeys = new ReactiveVar<UserKeys | undefined>(undefined)
const instancesByRoomId = new Map<string, E2ERoom>()

const isEmbeddedAdmin = () => Layout.isEmbedded() && router.pattern()?.startsWith('/admin')
const isWanted = computed(() => Boolean(accounts.userId() && settings.get('E2E_Enable')) && !isEmbeddedAdmin())
const state = () => userKeys.get()?.state.get()

const startClient = (userId: string) => {
  if (!hasCryptography()) return tellUnavailable()
  if (userKeys.get()) return
  const keys = new UserKeys(userId)
  userKeys.set(keys)
  keys.start()
  Notifications.onUser('e2ekeyRequest', (rid, keyID) => {
    if (typeof rid === 'string') getInstanceByRoomId(rid)?.provideKeyToUser(keyID)
  })
}

const stopClient = () => {
  closeAlert()
  userKeys.set(undefined)
  for (const rid of instancesByRoomId.keys()) session.delete(`roomKeys_${rid}`)
  instancesByRoomId.clear()
}

/**
 * Only direct conversations and private groups have one, and channels that were such a group. It is made at once, and
 * gets its key when it can.
 */
const getInstanceByRoomId = (rid: string) => {
  const keys = userKeys.get()
  const subscription = ChatSubscription.findOne({ rid })
  const isSupported = subscription && ['d', 'p'].includes(subscription.t) && isEncrypted(rid)
  // What was written while the room was encrypted stays readable.
  if (!keys || !isWanted() || !(isSupported || subscription?.E2EKey)) return undefined
  if (!instancesByRoomId.has(rid)) {
    // It must outlive the screen that happens to ask first.
    instancesByRoomId.set(
      rid,
      createRoot(() => new E2ERoom(keys, rid), null),
    )
  }
  return instancesByRoomId.get(rid)
}

const hasRooms = () => CachedChatRoom.ready.get() && CachedChatSubscription.ready.get()

/** Waits for the password for as long as it takes, and for the room's key a while. */
const unlockedRoom = async (rid: string) => {
  if (!hasCryptography()) throw new Error('E2E_needs_https')
  await until(() => !isWanted() || (hasRooms() && state() && state() !== 'starting'))
  const room = getInstanceByRoomId(rid)
  if (!room) throw new Error(accounts.userId() ? 'E2E_room_not_supported' : 'login-ended')
  if (state() === 'locked') toast.info(t('E2E_message_waits_for_password'))
  await until(() => !isWanted() || state() !== 'locked')
  if (!e2e.isReady()) throw new Error(accounts.userId() ? 'E2E_keys_not_loaded' : 'login-ended')
  const isLate = new ReactiveVar(false)
  const timer = setTimeout(() => isLate.set(true), keyPatience)
  room.needKey()
  await until(() => room.hasKey() || isLate.get())
  clearTimeout(timer)
  if (!room.hasKey()) throw new Error('E2E_room_key_missing')
  return room
}

/** Nobody else can tell the user his generated password. */
const tellUnsavedPassword = async () => {
  const password = await userKeys.get()?.unsavedPassword()
  return password && t('E2E_password_unsaved', escapeHTML(password))
}

/** End-to-end encryption of the messages of rooms that are marked as encrypted. */
export const e2e = {
  register() {
    accounts.onLogout(stopClient)
    lostByLogout.add(tellUnsavedPassword)
    showBanners(isWanted)
    autorun(() => {
      const userId = accounts.userId()
      if (userId && isWanted()) nonreactive(() => startClient(userId))
    })
    autorun(() => session.set('e2eReady', e2e.isReady() && hasRooms()))
    decryptLater(ChatMessage)
    return e2e
  },

  /** Whether the user's key is unlocked on this device. Reactive. */
  isReady: () => isWanted() && state() === 'ready',

  changePassword: (password: string) => userKeys.get()!.changePassword(password),

  async encryptMessage(message: Outgoing): Promise<Outgoing> {
    const room = await unlockedRoom(message.rid)
    const msg = await room.encrypt(message).catch((error) => {
      console.error('E2E -> Error encrypting message: ', error)
      throw new Error('encryption-error')
    })
    return { ...message, msg, t: 'e2e', e2e: 'pending' }
  },

  /** Never waits for the password or for other members: what can't be read now stays pending. */
  async decryptMessage(message: MessageRecord): Promise<MessageRecord> {
    if (message.e2e === 'done') return message
    const payload = await getInstanceByRoomId(message.rid)?.decrypt(message.msg)
    if (!payload || !isFromSender(payload, message)) return message
    return { ...message, msg: payload.text, e2e: 'done', cipherText: message.msg }
  },
}
