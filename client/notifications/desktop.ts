/*
 * Turns a server event into a browser notification and wires up its reply and click. `showDesktop`
 * first decrypts the text where needed and fetches the avatar, then joins `notify` in `show`. Both
 * run inside `accounts.duringLogin`, whose signal closes what is on the screen and stops what is
 * still being prepared. Text passes the receive hooks before it is shown, as messages do.
 */
import type { MessageRecord, UserRef } from '../foundation/data/records'
import { promises } from '../foundation/hooks'
import { t } from '../foundation/language/texts'
import { getUserAvatarURL } from '../foundation/users/avatars'
import { getUserPreference, prefers } from '../foundation/users/preferences'
import { accounts } from '../platform/accounts'
import { after } from '../platform/timing'
import { composerFor } from '../rooms/composer/composers'
import { sendFromOutside } from '../rooms/composer/sendFromOutside'
import { isConfidential } from '../rooms/confidential'
import { quoteLink } from '../rooms/permaLink'
import { goToRoom } from '../shell/goToRoom'
import { getAvatarAsPng } from '../shell/look/Avatar'

export interface NotificationEvent {
  title: string
  text: string
  /** In seconds. */
  duration?: number
  icon?: string
  payload: {
    /** Of the message. */
    _id?: string
    rid?: string
    type?: string
    name?: string
    sender?: Partial<UserRef>
    message?: { msg: string; t?: string }
  }
}

type Payload = NotificationEvent['payload']

const received = (message: Partial<MessageRecord>) => promises.run('onClientMessageReceived', message as MessageRecord)

/** Encryption decrypts it like any message. Without the key, the cipher text is of no use to the user. */
const decrypted = async ({ _id, rid, sender, message }: Payload) => {
  // The order of the spreads matters: `sender` may replace the empty `_id`, and `message` brings
  // `msg` and `t`. The state starts as 'pending', so only a hook that really decrypted it can make
  // it 'done'.
  const cipher = { _id, rid, u: { _id: '', ...sender }, ...message, e2e: 'pending', notification: true } as const
  // A failing hook leaves `result` undefined, which leads to the fallback text.
  const result = await received(cipher).catch(console.warn)
  return result?.e2e === 'done' ? result.msg : t('Encrypted_message')
}

const openRoom = ({ rid, type = '', name, sender }: Payload) =>
  goToRoom(type, { rid, name: type === 'd' ? sender?.username : name })

/** `ended` is the end of the login: what the user was sent doesn't stay on the screen after it. */
const show = async ({ title, text, icon, duration = 0, payload }: NotificationEvent, ended: AbortSignal) => {
  const { _id, rid, sender } = payload
  const { msg } = await received({ rid, msg: text, notification: true })
  // The login may have ended during the hooks. A signal that has already aborted fires no further
  // event, so the listener below would never close this notification.
  if (ended.aborted) return
  // In the body, a tag needs a letter right after `<` or `</`. So '<b>quietly</b>' becomes
  // 'quietly', while '1 < 2 > 0' stays whole.
  const options = {
    icon: icon || getUserAvatarURL(sender?.username),
    body: msg.replace(quoteLink, '').replace(/<\/?[a-z][^<>]*>/gi, ''),
    tag: _id,
    silent: true,
    canReply: true,
    requireInteraction: prefers('desktopNotificationRequireInteraction'),
  }
  const shown = new Notification(title, options)
  const close = () => shown.close()
  ended.addEventListener('abort', close)
  // Otherwise the signal would hold on to each closed notification until the login ends.
  shown.addEventListener('close', () => ended.removeEventListener('abort', close))

  // A positive duration from the event wins over the preference. If neither is positive, no timer
  // is set.
  const seconds = duration > 0 ? duration : (getUserPreference(accounts.userId(), 'desktopNotificationDuration') ?? 0)
  if (seconds > 0) after(seconds * 1000, close)

  if (!rid) return
  // Noted now, not at the reply: the user answers what they saw, even if the room's state has
  // changed since.
  const wasConfidential = isConfidential(rid)
  shown.addEventListener('reply', (event) =>
    sendFromOutside(composerFor(rid), (event as Event & { response: string }).response, wasConfidential),
  )
  shown.addEventListener('click', () => {
    close()
    window.focus()
    openRoom(payload)
  })
}

export const notify = (notification: NotificationEvent) => accounts.duringLogin((ended) => show(notification, ended))

export const showDesktop = (notification: NotificationEvent) =>
  accounts.duringLogin(async (ended) => {
    const { payload } = notification
    const text = payload.message?.t === 'e2e' ? await decrypted(payload) : notification.text
    const icon = await getAvatarAsPng(payload.sender?.username ?? '')
    await show({ ...notification, text, icon }, ended)
  })
