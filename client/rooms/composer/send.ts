import { emoji } from '../../foundation/chat/emoji'
import { isSubscribed } from '../../foundation/chat/roomTypes'
import { ChatMessage, ChatRoom, ownUser } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { promises } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { randomId } from '../../platform/random'
import { until } from '../../platform/reactivity'
import { type RealtimeError, realtime } from '../../platform/realtime'
import { handleError } from '../../shell/errors'
import { confirm } from '../../shell/overlays/confirm'
import { opening } from '../../shell/overlays/keptKeys'
import { toast } from '../../shell/overlays/toasts'
import { goOnWriting } from '../../shell/overlays/writing'
import { isConfidential, isOffTheRecordElsewhere } from '../confidential'
import { getPermaLink, isGone } from '../permaLink'
import { readMessage } from '../unread/readMessage'
import { type ChatMessages, emptyDraft, isDescribed, type SubmittedDraft } from './ChatMessages'
import { fetchMessage, postMessage } from './delivery'
import { MsgTyping } from './MsgTyping'
import { isTooLong } from './messageProperties'
import { Pending } from './outbox'
import {
  findCommand,
  isReply,
  linesBehind,
  type Outgoing,
  processSlashCommand,
  type Sent,
  withoutDecorator,
} from './slashCommand'

/** Sending to a room joins it. Only a visitor's chat is written in without joining. */
const join = async (rid: string) => {
  if (isSubscribed(rid) || ChatRoom.findOne(rid, { reactive: false })?.t === 'l') return
  const answer = realtime.apply('joinRoom', [rid], { repeatable: true }).catch((error: RealtimeError) => {
    if (error.error !== 'error-user-already-in-room') throw error
  })
  // A lost reply must not block the send queue.
  await Promise.race([answer, until(() => isSubscribed(rid))])
}

/** The links to the quoted messages, which go in front of a text. The server turns them into quotes. */
const linksTo = async (replies: MessageRecord[], mentionUser: boolean) => {
  const own = ownUser()?.username
  const links = replies.map(async ({ _id, rid, u }) => {
    const address = await getPermaLink(_id).catch((error) => {
      if (!isGone(error)) throw error
      toast.info(t('Quote_deleted'))
    })
    if (!address) return []
    const link = `[ ](${address})`
    const isNamed = mentionUser && u.username !== own && ChatRoom.findOne(rid)?.t === 'd'
    return isNamed ? `${link} @${u.username} ` : `${link} `
  })
  return (await Promise.all(links)).flat().join('')
}

/** The text must not go to the whole room unasked. */
const requireThread = (tmid: string) =>
  getPermaLink(tmid).catch((error) => {
    throw isGone(error) ? new Error('Thread_deleted') : error
  })

/** Where something that is sent with these replies goes: to a thread, or behind the links to what it quotes. */
export const findPlace = async (composer: ChatMessages, reply: MessageRecord[], mentionUser: boolean) => {
  const [first] = reply
  const thread = mentionUser && settings.get('Threads_enabled') ? (first?.tmid ?? first?._id) : undefined
  if (!thread) return { tmid: composer.tmid, quotes: await linksTo(reply, mentionUser) }
  await requireThread(thread)
  return { tmid: thread, quotes: '' }
}

/** "+:tada:" is a reaction to the last message. Returns the emoji's name. */
const findReaction = (text: string) => {
  const name = text.slice(1).trim()
  return text.startsWith('+:') && Object.hasOwn(emoji.list, name) ? name : undefined
}

const processSetReaction = (composer: ChatMessages, { rid, tmid, msg }: Outgoing): Sent | undefined => {
  const name = findReaction(msg)
  if (!name) return undefined
  const others = { rid, tmid: tmid ?? { $exists: false }, private: { $ne: true } }
  // A thread's list has all its replies; the room has only those in its loaded range.
  const last =
    composer.tmid && composer.list
      ? composer.list.messages().findLast((message) => message.tmid && !message.private)
      : ChatMessage.findOne(others, { sort: { ts: -1 }, reactive: false })
  return last && { answer: react(name, last) }
}

/** If the answer is lost, the message tells whether it was done: a second reaction would take back the first. */
const react = async (name: string, message: MessageRecord): Promise<void> => {
  const isSet = ({ reactions }: MessageRecord) => reactions?.[name]?.usernames.includes(ownUser()!.username!) ?? false
  try {
    await realtime.call('setReaction', name, message._id)
  } catch (error) {
    if ((error as RealtimeError).error !== 'connection-lost') throw error
    const found = await fetchMessage(message._id)
    if (!found) throw error
    if (isSet(found) === isSet(message)) return react(name, found)
  }
}

/** These calls are idempotent, so they are retried after a disconnect. */
export const post = async (method: 'sendMessage' | 'updateMessage', message: Outgoing): Promise<Sent> => {
  // Hooks may encrypt the text, so they run only after commands and reactions are ruled out.
  const ready = await promises.run('onClientBeforeSendMessage', message)
  return {
    answer: method === 'sendMessage' ? postMessage(ready) : realtime.apply(method, [ready], { repeatable: true }),
    cipherText: ready.t === 'e2e' ? ready.msg : undefined,
  }
}

const deliver = async (composer: ChatMessages, message: Outgoing, quotes = '', editing?: string) => {
  const quoting = (text: Outgoing) => ({ ...text, msg: quotes + text.msg })
  const whole = quoting(message)
  if (isTooLong(whole.msg)) return (await import('./tooLong')).processTooLongMessage(message, quotes, Boolean(editing))
  // A thread's parent can be edited in the thread's box, but must not become a reply to itself.
  if (editing) return post('updateMessage', { ...whole, _id: editing, tmid: composer.find(editing)?.tmid })
  await findCommand(message)
  const decorated = quotes || isConfidential(message.rid) ? withoutDecorator(message) : undefined
  const command = !decorated && processSlashCommand(composer, message)
  if (command) return command
  // An answer in a thread may be written in the room's box.
  if (message.tmid === composer.tmid) composer.list?.sendToBottom()
  return post('sendMessage', decorated ? quoting(decorated) : whole)
}

export const requireSecrecy = ({ isSecret }: SubmittedDraft, rid: string) => {
  if (isSecret && !isConfidential(rid)) throw new Error('No_longer_encrypted')
}

const mayFollow = async ({ editing, isSecret }: SubmittedDraft, rid: string) => {
  if (editing || isSecret || !isOffTheRecordElsewhere(rid)) return true
  // The next words must not answer it.
  return confirm({ text: t('Off_the_record_elsewhere'), confirmButtonText: t('Send'), interrupts: true })
}

/** Who has gone on to another room or closed the thread would not find the text. */
const giveBack = async (composer: ChatMessages, written: SubmittedDraft, pending: Pending) => {
  const holder = await composer.giveBack(written, pending)
  if (holder) import('./recover').then(({ leadTo }) => leadTo(holder), console.warn)
}

/** Keeps a text until the server has it, and restores it to the box if sending fails. */
export const submit = async (
  composer: ChatMessages,
  written: SubmittedDraft,
  start: (_id: string) => Promise<Sent | 'unsent'>,
) => {
  const pending = Pending.keep(written, composer)
  composer.save()
  const { underWay } = composer
  underWay.set([...underWay.get(), pending])
  try {
    const sent = await composer.inTurn(async () =>
      (await mayFollow(written, composer.rid)) ? start(pending.entry._id) : 'unsent',
    )
    if (sent === 'unsent') return await giveBack(composer, written, pending)
    if (sent.cipherText) pending.seal(sent.cipherText)
    await sent.answer
    pending.release()
  } catch (error) {
    handleError(error)
    // Who has been told may send it all the same.
    if ((error as Error).message === 'No_longer_encrypted') written.isSecret = false
    if ((error as Error).message === 'Thread_deleted') {
      composer.dropReplies(written.reply)
      Object.assign(written, { reply: [], mentionUser: false })
    }
    await giveBack(composer, written, pending)
  } finally {
    underWay.set(underWay.get().filter((other) => other !== pending))
  }
}

/**
 * Takes what is sent now out of the box. What does not go with a command stays there: its further lines, and what was
 * chosen for a reply that it can't be.
 */
export const takeOut = (composer: ChatMessages) => {
  if (composer.editing.get()) return composer.take()
  const text = composer.text.get().trim()
  const rest = linesBehind(text, composer.rid)
  const answered = { reply: composer.reply.get(), mentionUser: composer.mentionUser.get() }
  const goesThere = !findReaction(text) && isReply(text, answered.mentionUser)
  const written = composer.take({ ...emptyDraft, ...(!goesThere && answered), text: rest })
  return rest ? { ...written, text: text.slice(0, -rest.length).trim() } : written
}

/** Sends the box's content and clears the box immediately. */
export const send = async (composer: ChatMessages) => {
  const { rid } = composer
  const text = composer.text.get().trim()
  const edited = composer.find(composer.editing.get())
  MsgTyping.stop(rid)
  if (!text && !edited) {
    composer.set('')
    return composer.clearEditing()
  }
  if (!text && !isDescribed(edited!)) {
    composer.resetToDraft()
    return opening(import('./deleteMessage')).then(({ confirmDeleteMsg }) => confirmDeleteMsg(edited!), handleError)
  }

  const written = takeOut(composer)
  // A command, and the question about a long text, may open something.
  if (!text.startsWith('/') && !isTooLong(text)) goOnWriting()
  await submit(composer, written, async (_id) => {
    await join(rid)
    readMessage.readNow(rid)
    readMessage.refreshUnreadMark(rid)
    const { tmid, quotes } = await findPlace(composer, written.reply, written.mentionUser)
    requireSecrecy(written, rid)
    const message = { _id, rid, tmid, msg: written.text.trim() }
    if (!written.editing) {
      await findCommand(message)
      // They are still here if the command was not known yet when it was sent.
      if (linesBehind(message.msg, rid)) return 'unsent'
    }
    return processSetReaction(composer, message) ?? deliver(composer, message, quotes, written.editing)
  })
}

/** Sends a text supplied by a message's button, leaving the draft untouched. */
export const say = async (composer: ChatMessages, msg: string) => {
  try {
    const sent = await composer.inTurn(() => deliver(composer, { _id: randomId(), rid: composer.rid, msg }))
    if (sent !== 'unsent') await sent.answer
  } catch (error) {
    handleError(error)
  }
}
