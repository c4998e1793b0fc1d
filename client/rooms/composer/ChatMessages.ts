import { MessageTypes } from '../../foundation/chat/messageTypes'
import { ChatMessage } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { draftPrefix, storeDraft } from '../../foundation/users/drafts'
import { canEditMessage } from '../../foundation/users/permissions'
import { accounts } from '../../platform/accounts'
import { randomId } from '../../platform/random'
import { nonreactive, ReactiveVar, until } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { localStore } from '../../platform/storage'
import { debounce } from '../../platform/timing'
import { modal } from '../../shell/overlays/modal'
import { isConfidential, wantsOffTheRecord } from '../confidential'
import { receiveMessages } from '../history/upsertMessage'
import { Pending } from './outbox'

interface Written {
  text: string
  /** Whether the text was decrypted, or written while the room was confidential. It must not be sent unencrypted. */
  isSecret?: boolean
  /** Whether some of it was written off the record. It is never stored. */
  isOffTheRecord?: boolean
}

export interface Answered {
  /** The messages being replied to. */
  reply: MessageRecord[]
  /** Whether to post in the first reply's thread. */
  mentionUser: boolean
}

interface Draft extends Written, Answered {
  caret: number
}

export const emptyDraft: Draft = { text: '', caret: 0, reply: [], mentionUser: false }

/** Whoever types on within this time, in ms, has not seen yet that a text has come back. */
const reactionTime = 1000

/** As it is stored: what the messages say stays out of the browser's storage. */
export const toStored = ({ reply, mentionUser }: Answered): Answered => ({
  reply: reply.map(({ _id, rid, tmid, ts, u }) => ({ _id, rid, tmid, ts, u, msg: '' })),
  mentionUser,
})

/** A draft taken out of the box for sending. It is restored if the server refuses it. */
export interface SubmittedDraft extends Draft {
  /** The id of the message being edited. */
  editing?: string
}

export interface MessageList {
  messages(): MessageRecord[]
  /** Scrolls to the end of the list. */
  sendToBottom(): void
  /** Scrolls a message into view, even one that is not rendered. */
  reveal?(id: string): void
}

export const isDescribed = ({ attachments }: MessageRecord) => attachments?.[0]?.description !== undefined

/** The message's text or, for a file, its description. */
export const editableText = (message: MessageRecord | undefined) =>
  message && isDescribed(message) ? message.attachments![0].description! : (message?.msg ?? '')

/** Quoted messages may be of another room, or older than what the page has loaded. */
export const fetchQuoted = async (id: string) =>
  ChatMessage.findOne(id, { reactive: false }) ??
  (await receiveMessages([(await realtime.call('getSingleMessage', id))!]))[0]

const isWritten = (message: MessageRecord) => !MessageTypes.isSystemMessage(message)

const mayEdit = (message: MessageRecord | undefined) =>
  message !== undefined &&
  isWritten(message) &&
  message.e2e !== 'pending' &&
  canEditMessage({ ...message, uid: message.u._id }, { sending: true })

const joined = (...texts: string[]) => texts.filter(Boolean).join('\n')

/** The composer state of one room or thread. It outlives the message box, and the draft survives a reload. */
export class ChatMessages {
  readonly rid: string
  readonly tmid?: string
  readonly text = new ReactiveVar('')
  readonly reply = new ReactiveVar<MessageRecord[]>([])
  /** Whether the next message goes into the thread of `reply`, instead of quoting it. */
  readonly mentionUser = new ReactiveVar(false)
  /** As in `Written`. */
  isSecret = false
  isOffTheRecord = false
  /** The message that is being edited. */
  readonly editing = new ReactiveVar<string | undefined>(undefined)
  /** Whether an IME composition is in progress. Changing the text now would duplicate the unfinished word. */
  readonly isComposing = new ReactiveVar(false)
  input?: HTMLTextAreaElement
  /** The list above the box. */
  list?: MessageList
  /** The room's composer, once this one's thread has been deleted. Texts that are still refused go there. */
  heir?: ChatMessages

  /** The draft's storage key. What the draft answers is stored beside it. */
  readonly key: string
  readonly #answeredKey: string

  /** Whether the draft has changed since it was last stored. */
  #isUnsaved = false
  /** Whether the draft was typed in this tab, and not taken over from another. */
  #isOwn = false
  /** Whether the stored draft is another tab's, beside which this one has words of its own. */
  #isOthers = false
  /** Stores the draft in that case. */
  #apart?: Pending
  /** The texts at the start of the box that were restored after a failed send, oldest first. */
  #returned: { at: number; text: string }[] = []
  #returnedAt = Number.NEGATIVE_INFINITY
  /**
   * Restored texts that the user has not edited since. They stay out of the stored draft, which another tab may be
   * writing.
   */
  readonly #untouched: Pending[] = []
  /** Failed edits by message id, kept until the user resends or discards them. */
  readonly #returnedEdits = new Map<string, Pending>()
  /** The draft to restore when editing ends. */
  #saved = emptyDraft
  /** Unsaved text of interrupted edits, by message id. */
  readonly #records = new Map<string, Written>()
  #turn: Promise<unknown> = Promise.resolve()
  readonly #loggedOut = accounts.duringLogin((ended) => ended)
  readonly #saveSoon = debounce(() => this.save(), 1000)

  constructor(rid: string, tmid?: string) {
    this.rid = rid
    this.tmid = tmid
    const name = tmid ? `${rid}_${tmid}` : rid
    this.key = draftPrefix + name
    this.#answeredKey = `${draftPrefix}answers_${name}`
    nonreactive(() => this.#load())
  }

  /** A thread's list may hold messages that the room has not loaded. */
  find(id: string | undefined) {
    if (!id) return undefined
    return ChatMessage.findOne(id, { reactive: false }) ?? this.list?.messages().find(({ _id }) => _id === id)
  }

  initializeInput(input: HTMLTextAreaElement | undefined) {
    this.input = input
    if (input) input.value = this.text.get()
  }

  requestInputFocus() {
    // Whoever types in a dialog must not go on in the room. On a phone the keyboard would cover the messages.
    if (!modal.isOpen() && matchMedia('(min-device-width: 500px)').matches) this.input?.focus({ preventScroll: true })
  }

  /** Called when the text in the box changes. */
  changed(text: string) {
    this.text.set(text)
    this.isSecret = text !== '' && (this.isSecret || nonreactive(() => isConfidential(this.rid)))
    this.isOffTheRecord = text !== '' && (this.isOffTheRecord || nonreactive(() => wantsOffTheRecord(this.rid)))
    this.#isOwn = text !== ''
    this.#saveLater()
  }

  /** Sets which messages the next text quotes, or into whose thread it goes. */
  answer(reply: MessageRecord[], inThread = false) {
    this.reply.set(reply)
    this.mentionUser.set(inThread && reply.length > 0)
    this.#saveLater()
  }

  #saveLater() {
    this.#isUnsaved = true
    this.#saveSoon()
  }

  set(text: string, caret = text.length) {
    this.changed(text)
    this.isComposing.set(false)
    if (!this.input) return
    this.input.value = text
    this.input.setSelectionRange(caret, caret)
  }

  save() {
    const draft = this.#draft()
    if (!this.#isUnsaved || draft.isOffTheRecord || this.#loggedOut.aborted) return
    const { rid, tmid } = this
    const { text } = draft
    const superseded = [...this.#untouched.splice(0), this.#apart]
    this.#apart = undefined
    if (!this.#isOthers) {
      storeDraft(this.#answeredKey, draft.reply.length > 0 ? JSON.stringify(toStored(draft)) : '')
      storeDraft(this.key, text)
    } else if (text) {
      this.#apart = Pending.keep({ _id: randomId(), rid, tmid, text, isEdit: false, ...toStored(draft) })
    }
    for (const pending of superseded) pending?.release()
    this.#isUnsaved = false
  }

  /** Whether a reload would lose something: only the draft is stored. */
  holdsMoreThanDraft() {
    const isUnprotected = this.isSecret && !isConfidential(this.rid)
    return this.editing.get() !== undefined || this.isOffTheRecord || isUnprotected
  }

  /** Takes over the draft that another tab has stored, unless words that were typed here would go. */
  follow() {
    const stored = localStore.get(this.key) ?? ''
    const isApart = this.#isUnsaved || this.#apart !== undefined
    this.#isOthers = stored !== '' && (isApart || (this.#isOwn && !stored.includes(this.#draft().text)))
    if (isApart || this.#isOthers) this.#saveLater()
    else this.#load()
  }

  /** Shows the stored draft, behind what has come back into the box. */
  #load() {
    const { isSecret, isOffTheRecord } = this.#draft()
    const answered: Answered = localStore.parsed(this.#answeredKey) ?? emptyDraft
    let draft: Draft = { ...emptyDraft, ...answered, isSecret, isOffTheRecord }
    draft.text = localStore.get(this.key) ?? ''
    this.#returned = []
    for (const { entry } of this.#untouched) draft = this.#merged({ ...emptyDraft, ...entry }, entry.at, draft)
    this.#show(draft)
    this.#isUnsaved = false
    this.#isOwn = false
  }

  /** Empties the box and returns its content, so the user can keep typing. */
  take(): SubmittedDraft {
    // What is sent in secret is as secret as what was written so.
    this.changed(this.text.get())
    const written = { ...this.#content(), editing: this.editing.get() }
    if (written.editing) this.#leaveEditing()
    else this.#put(emptyDraft)
    return written
  }

  /** Restores a text that failed to send, in front of anything typed since. */
  async giveBack({ editing, ...written }: SubmittedDraft, pending: Pending): Promise<void> {
    if (this.heir) return this.heir.giveBack({ editing, ...written }, pending)
    await until(() => !this.isComposing.get())
    if (!pending.isCurrent()) return pending.release()
    const [wasUnsaved, wasOwn] = [this.#isUnsaved, this.#isOwn]
    const { _id, at } = pending.entry
    // If the user has edited the same message again, the newer text wins.
    const newer = this.editing.get() === _id ? this.#content() : this.#records.get(_id)
    if (editing && mayEdit(this.find(editing))) {
      this.#returnedEdits.set(_id, pending)
      this.#records.set(_id, newer ?? written)
      // Don't interrupt the user: the text reappears when they next edit that message.
      if (wasUnsaved || this.editing.get()) return
      this.edit(_id)
      this.answer(written.reply)
    } else {
      if (this.editing.get() === _id) this.#leaveEditing()
      const { text, isSecret, isOffTheRecord } = newer?.text ? newer : written
      const returned = { ...written, text, isSecret, isOffTheRecord }
      this.#show(this.#merged(returned, at, this.#draft()))
      this.#untouched.push(pending)
      this.#returnedAt = performance.now()
    }
    this.#isUnsaved = wasUnsaved || newer !== undefined
    this.#isOwn = wasOwn
  }

  /** Restored texts keep the order in which they were sent, and go in front of anything typed since. */
  #merged(returned: Draft, at: number, present: Draft): Draft {
    const earlier = joined(...this.#returned.map(({ text }) => text))
    const isIntact = present.text.startsWith(earlier)
    const rest = isIntact ? present.text.slice(earlier.length).replace(/^\n/, '') : present.text
    this.#returned = [...(isIntact ? this.#returned : []), { at, text: returned.text }].sort((a, b) => a.at - b.at)
    const text = joined(...this.#returned.map(({ text }) => text), rest)
    // What was meant for a thread must not go to the whole room.
    const [first, second] = returned.mentionUser ? [returned, present] : [present, returned]
    return {
      reply: [...first.reply, ...second.reply.filter(({ _id }) => !first.reply.some((other) => other._id === _id))],
      mentionUser: first.mentionUser,
      text,
      caret: text.length - present.text.length + present.caret,
      isSecret: present.isSecret || returned.isSecret,
      isOffTheRecord: present.isOffTheRecord || returned.isOffTheRecord,
    }
  }

  /** Call before each key that writes. The next message, begun while a text comes back, gets a line of its own. */
  keepApart() {
    const text = this.text.get()
    const isTypingOn = performance.now() - this.#returnedAt < reactionTime && this.input?.selectionStart === text.length
    this.#returnedAt = Number.NEGATIVE_INFINITY
    if (isTypingOn && text === joined(...this.#returned.map(({ text }) => text))) this.set(`${text}\n`)
  }

  /** Queues sends, so messages go out in the order they were written even if one is slow. */
  inTurn<R>(work: () => Promise<R>) {
    const done = this.#turn.then(work, work)
    this.#turn = done
    return done
  }

  /** Loads a message into the box for editing. The current draft is restored afterwards. */
  edit(id: string, toStart = false) {
    const message = this.find(id)
    if (!mayEdit(message)) return
    this.clearEditing()
    this.#saved = this.#content()
    this.answer([])
    this.editing.set(id)
    const { text, isSecret, isOffTheRecord = false } = this.#records.get(id) ?? { text: editableText(message) }
    this.isSecret = isSecret || message?.cipherText !== undefined
    this.isOffTheRecord = isOffTheRecord
    this.set(text, toStart ? 0 : undefined)
    this.input?.focus()
    this.list?.reveal?.(id)
  }

  /** Cancels editing. A changed text is kept for the next edit of the same message. */
  clearEditing() {
    const id = this.editing.get()
    if (!id) return
    const written = this.#content()
    this.#leaveEditing()
    if (written.text !== editableText(this.find(id))) this.#records.set(id, written)
  }

  /** Resets the box to the edited message's original text. Returns whether it had been changed. */
  resetToDraft() {
    const text = editableText(this.find(this.editing.get()))
    const isChanged = text !== this.text.get()
    if (isChanged) this.set(text)
    return isChanged
  }

  /**
   * Handles the keys that step through the user's own messages or cancel editing. Returns whether it handled the key.
   */
  keydown(event: KeyboardEvent) {
    const input = this.input!
    const isUp = event.key === 'ArrowUp'
    if (event.key === 'Escape' && this.editing.get()) {
      if (!this.resetToDraft()) this.#leaveEditing()
    } else if ((isUp || event.key === 'ArrowDown') && !event.shiftKey) {
      const edge = isUp ? 0 : input.value.length
      if (input.selectionEnd !== edge && !event.altKey) return false
      if (input.selectionEnd !== edge) input.setSelectionRange(edge, edge)
      else this.#walk(isUp ? -1 : 1)
    } else return false
    return true
  }

  /** What has been quoted since then stays. */
  dropReplies(done: MessageRecord[]) {
    const others = this.reply.get().filter((message) => !done.includes(message))
    this.answer(others, this.mentionUser.get())
  }

  cancelReply(message: MessageRecord) {
    this.dropReplies([message])
    this.input?.focus()
  }

  /** Quotes the message named in the URL. */
  async restoreReplies(id: string) {
    const message = this.find(id) ?? (await fetchQuoted(id).catch(() => undefined))
    if (message) this.answer([message])
  }

  #walk(by: -1 | 1) {
    const own = (this.list?.messages() ?? []).filter(
      (message) => message.u._id === accounts.userId() && isWritten(message),
    )
    const editing = this.editing.get()
    const at = editing ? own.findIndex(({ _id }) => _id === editing) : own.length
    const next = at < 0 ? undefined : own[at + by]
    if (next) this.edit(next._id, by > 0)
    else this.clearEditing()
  }

  #leaveEditing() {
    const id = this.editing.get()!
    this.#records.delete(id)
    this.#returnedEdits.get(id)?.release()
    this.#returnedEdits.delete(id)
    this.editing.set(undefined)
    this.#put(this.#saved)
  }

  /** The text behind an edit, or else what is in the box. */
  #draft() {
    return this.editing.get() ? this.#saved : this.#content()
  }

  #show(draft: Draft) {
    if (this.editing.get()) this.#saved = draft
    else this.#put(draft)
  }

  #content(): Draft {
    const { isSecret, isOffTheRecord } = this
    const caret = this.input?.selectionEnd ?? 0
    const reply = this.reply.get()
    return { text: this.text.get(), caret, reply, mentionUser: this.mentionUser.get(), isSecret, isOffTheRecord }
  }

  #put({ text, caret, reply, mentionUser, isSecret = false, isOffTheRecord = false }: Draft) {
    this.isSecret = isSecret
    this.isOffTheRecord = isOffTheRecord
    this.reply.set(reply)
    this.mentionUser.set(mentionUser)
    this.set(text, caret || text.length)
  }
}
