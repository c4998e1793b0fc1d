import { roomTypes } from '../../foundation/chat/roomTypes'
import { ChatMessage } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { callbacks } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { draftPrefix } from '../../foundation/users/drafts'
import { accounts } from '../../platform/accounts'
import { escapeHTML } from '../../platform/markup'
import { realtime } from '../../platform/realtime'
import { localStore } from '../../platform/storage'
import { holdPage } from '../../platform/upgrades'
import { lostByLogout } from '../../shell/login/logOut'
import { keepSentence } from '../../shell/overlays/keptKeys'
import { isWriting } from '../../shell/overlays/writing'
import { RoomManager } from '../RoomManager'
import { ChatMessages } from './ChatMessages'
import { Pending, placesOfStored } from './outbox'

/** By room id, and for a thread by room id, "-" and the id of its first message. */
const chatMessages = new Map<string, ChatMessages>()

const keyOf = (rid: string, tmid?: string) => (tmid ? `${rid}-${tmid}` : rid)

const recoverInto = (composer: ChatMessages, options?: LockOptions) => {
  // What a login that has ended leaves is for nobody but its user.
  if (!accounts.stored()) return
  for (const pending of Pending.of(composer.rid, composer.tmid))
    import('./recover').then(({ recover }) => recover(composer, pending, options), console.warn)
}

/** What was written in a thread that was deleted while it was closed would be out of reach. */
const leaveDeletedThreads = async (rid: string) => {
  const prefix = `${draftPrefix}${rid}_`
  const drafts = localStore.keys().filter((key) => key.startsWith(prefix))
  if (drafts.length === 0) return
  const { isDeleted } = await import('./recover')
  for (const key of drafts) {
    const tmid = key.slice(prefix.length)
    if (await isDeleted(tmid)) leaveThread(rid, tmid)
  }
}

/** Returns the composer of a room or thread, creating it if needed. It lives until logout. */
export const composerFor = (rid: string, tmid?: string) => {
  const known = chatMessages.get(keyOf(rid, tmid))
  if (known) return known
  const composer = new ChatMessages(rid, tmid)
  chatMessages.set(keyOf(rid, tmid), composer)
  recoverInto(composer)
  if (!tmid) leaveDeletedThreads(rid)
  return composer
}

/** The visible composer for editing or replying to a message: its thread's if that is open, otherwise its room's. */
export const composerOf = ({ rid, tmid }: Pick<MessageRecord, 'rid' | 'tmid'>) =>
  [keyOf(rid, tmid), rid].map((key) => chatMessages.get(key)).find((composer) => composer?.input)

/** Looks in the open threads too, which hold messages that their room has not loaded. */
export const findEdited = (id: string) =>
  ChatMessage.findOne(id) ?? [...chatMessages.values()].map((composer) => composer.find(id)).find(Boolean)

/** Call when a thread has been deleted, before its box goes: the sentence that was begun there must not go on in the room. */
export const leaveThread = (rid: string, tmid: string) => {
  const composer = composerFor(rid, tmid)
  if (composer.input && composer.input === document.activeElement) keepSentence()
  composer.leaveTo(composerFor(rid))
}

/** Leads what is typed outside any field to the box of the room, or of its thread if that was used last. */
const focusShown = () => {
  const rid = RoomManager.shownRoom() ?? ''
  const room = chatMessages.get(rid)?.input
  const thread = [...chatMessages.values()].find(
    (composer) => composer.rid === rid && composer.tmid && composer.input,
  )?.input
  const panel = document.activeElement?.closest('.contextual-bar')
  if (thread && panel?.contains(thread)) return thread.focus()
  room?.focus()
  // On a narrow page the thread covers the room.
  if (document.activeElement !== room) thread?.focus()
}

const saveAll = () => {
  for (const composer of chatMessages.values()) composer.save()
}

/** Keeps a room's draft in sync across tabs. */
const follow = ({ key }: StorageEvent) => {
  for (const composer of chatMessages.values()) if ([composer.shared.key, null].includes(key)) composer.follow()
}

/** What a later page has taken over must not go out from here as well. */
const beginAnew = ({ persisted }: PageTransitionEvent) => {
  if (!persisted || ![...chatMessages.values()].some((composer) => composer.isTakenOver())) return
  realtime.disconnect()
  location.reload()
}

/** Takes over what a tab has left that was closed meanwhile. Without locks it might still be sending. */
const takeOver = () => {
  if (navigator.locks) for (const composer of chatMessages.values()) recoverInto(composer, { ifAvailable: true })
}

/** Says that a logout would delete what was written in some rooms. */
export const describeUnsent = (rids: string[]) => {
  const names = new Set(rids.map(roomTypes.nameOf))
  const rooms = [...names].flatMap((name) => (name ? escapeHTML(name) : []))
  return rooms.length > 0 ? t('Texts_unsent', { rooms: rooms.join(', ') }) : undefined
}

const describeAllUnsent = () => {
  const unsent = [...chatMessages.values()].filter((composer) => composer.unsent())
  return describeUnsent([...unsent, ...placesOfStored()].map(({ rid }) => rid))
}

const forgetAll = () => chatMessages.clear()

export const registerComposer = () => {
  accounts.onRefused(() => {
    for (const composer of chatMessages.values()) composer.saveLast()
    // He may be signed in again before he has ended his sentence.
    if (isWriting()) keepSentence()
  })
  // A late answer may have begun one while nobody was signed in, which knows nothing of the texts that have waited.
  accounts.onLogin(forgetAll)
  addEventListener('pagehide', saveAll)
  document.addEventListener('visibilitychange', saveAll)
  addEventListener('storage', follow)
  addEventListener('pageshow', beginAnew)
  // The browser gives this tab the focus before it has released the locks of the one that was closed.
  addEventListener('focus', () => setTimeout(takeOver, 1000))
  holdPage(() => [...chatMessages.values()].some((composer) => composer.endsWithPage()) && describeAllUnsent())
  lostByLogout.add(describeAllUnsent)
  callbacks.add('focus-composer', focusShown)
  callbacks.add('afterLogoutCleanUp', forgetAll, callbacks.priority.MEDIUM, 'chatMessages-after-logout-cleanup')
}
