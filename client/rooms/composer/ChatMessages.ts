import { MessageTypes } from '../../foundation/chat/messageTypes'
import { ChatMessage } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { canEditMessage } from '../../foundation/users/permissions'
import { accounts } from '../../platform/accounts'
import { escapeHTML } from '../../platform/markup'
import { nonreactive, ReactiveVar, until } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { throttle } from '../../platform/timing'
import { takeFocus } from '../../shell/overlays/keptKeys'
import { modal } from '../../shell/overlays/modal'
import { toast } from '../../shell/overlays/toasts'
import { isConfidential, wantsOffTheRecord } from '../confidential'
import { receiveMessages } from '../history/upsertMessage'
import { isTooLong } from './messageProperties'
import { Pending } from './outbox'
import { SharedDraft } from './sharedDraft'

/** What is in the box: the text, and the messages that it replies to. */
interface Draft {
  text: string
  caret: number
  reply: MessageRecord[]
  /** Whether the text goes into the thread of `reply`, instead of quoting it. */
  mentionUser: boolean
  /** Whether the text was decrypted, or written while the room was confidential. It must not be sent unencrypted. */
  isSecret: boolean
  /** Whether some of it was written off the record. It is never stored. */
  isOffTheRecord: boolean
}

/** A draft taken out of the box for sending. It is restored if the server refuses it. */
export interface SubmittedDraft extends Draft {
  /** The id of the message being edited. */
  editing?: string
}

export const emptyDraft: Draft = {
  text: '',
  caret: 0,
  reply: [],
  mentionUser: false,
  isSecret: false,
  isOffTheRecord: false,
}

/** Whoever types on within this time, in ms, has not seen yet that a text has come back. */
const reactionTime = 1000

/** A command, a reaction and a text that is too long can't be sent as part of a message. */
const standsAlone = (text: string) => /^\s*(\/|\+:)/.test(text) || isTooLong(text)

/** No phone, even on its side. */
const roomyScreen = '(min-device-width: 500px) and ((min-device-height: 500px) or (pointer: fine))'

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

const mayEdit = (message: MessageRecord | undefined): message is MessageRecord =>
  message !== undefined &&
  isWritten(message) &&
  message.e2e !== 'pending' &&
  canEditMessage({ ...message, uid: message.u._id }, { sending: true })

const joined = (texts: (string | undefined)[]) => texts.filter(Boolean).join('\n')

/** The composer state of one room or thread. It outlives the message box, and the draft survives a reload. */
export class ChatMessages {
  readonly rid: string
  readonly tmid?: string
  /** The content of the box, as in `Draft`. */
  readonly text = new ReactiveVar('')
  readonly reply = new ReactiveVar<MessageRecord[]>([])
  readonly mentionUser = new ReactiveVar(false)
  isSecret = false
  isOffTheRecord = false
  /** The message that is being edited. */
  readonly editing = new ReactiveVar<string | undefined>(undefined)
  /** Whether an IME composition is in progress. Changing the text now would duplicate the unfinished word. */
  readonly isComposing = new ReactiveVar(false)
  /** What has been sent, but not answered yet. */
  readonly underWay = new ReactiveVar<Pending[]>([])
  input?: HTMLTextAreaElement
  /** The list above the box. */
  list?: MessageList

  readonly shared: SharedDraft
  /** Whether the draft has changed since it was last stored. */
  #isUnsaved = false
  /** Whether the draft was typed in this tab, and not taken over from another. */
  #isOwn = false
  /**
   * The texts at the start of the draft that are stored apart from it, oldest first: those that failed to send, until the
   * user changes the draft, and all of it while the stored one is another tab's.
   */
  #returned: Pending[] = []
  #returnedAt = Number.NEGATIVE_INFINITY
  /** The draft to restore when editing ends. */
  #saved = emptyDraft
  /**
   * Unsent edits by message id. One that failed to send stays stored until the user resends or discards it, one that was
   * only begun until he leaves it.
   */
  readonly #records = new Map<string, Draft & { pending?: Pending }>()
  /** The room's composer, once this one's thread has been deleted. Texts that are still refused go there. */
  #heir?: ChatMessages
  #turn: Promise<unknown> = Promise.resolve()
  readonly #loggedOut = accounts.duringLogin((ended) => ended)
  readonly #saveSoon = throttle(() => this.save(), 1000)

  constructor(rid: string, tmid?: string) {
    this.rid = rid
    this.tmid = tmid
    this.shared = new SharedDraft(rid, tmid)
    nonreactive(() => this.#load())
  }

  /** A thread's list may hold messages that the room has not loaded. */
  find(id: string | undefined) {
    if (!id) return undefined
    return ChatMessage.findOne(id, { reactive: false }) ?? this.list?.messages().find(({ _id }) => _id === id)
  }

  initializeInput(input: HTMLTextAreaElement | undefined) {
    this.input = input
    // A box that goes in the middle of a composition doesn't tell of its end.
    this.isComposing.set(false)
    if (input) input.value = this.text.get()
  }

  requestInputFocus() {
    // Whoever types in a dialog must not go on in the room. On a phone the keyboard would cover the messages.
    if (!modal.isOpen() && matchMedia(roomyScreen).matches) takeFocus(this.input)
  }

  /** Called when the user has changed the text. */
  changed(text: string) {
    this.#hold(text)
    if (this.editing.get()) return this.#saveSoon()
    this.#isOwn = true
    this.#saveLater()
  }

  #hold(text: string) {
    this.text.set(text)
    this.isSecret = text !== '' && (this.isSecret || nonreactive(() => isConfidential(this.rid)))
    this.isOffTheRecord = text !== '' && (this.isOffTheRecord || nonreactive(() => wantsOffTheRecord(this.rid)))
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

  set(text: string) {
    this.#setContent({ ...this.#content(), text, caret: 0 })
    this.changed(text)
  }

  save() {
    if (this.#loggedOut.aborted) return
    this.#saveEdit()
    const draft = this.#draft()
    if (!this.#isUnsaved || draft.isOffTheRecord) return
    const superseded = this.#returned
    if (!this.shared.save(draft) && draft.text) this.#returned = [Pending.keep(draft, this)]
    for (const pending of superseded) pending.release()
    this.#isUnsaved = false
  }

  /** Call right before the login ends by itself. A tab that was told earlier has taken the secrets out of the storage. */
  saveLast() {
    this.#isUnsaved ||= this.#draft().isSecret && !this.shared.isStored()
    this.save()
  }

  /** An edit is kept like one that was refused, for as long as it is open. */
  #saveEdit() {
    const editing = this.editing.get()
    const written = { ...this.#content(), editing }
    if (!editing || !written.text || written.isSecret) return
    const { pending } = this.#records.get(editing) ?? {}
    if (pending) return pending.rewrite(written.text)
    // What has yet to arrive is kept already.
    if (!this.#isEdited() || this.find(editing)?.temp) return
    this.#records.set(editing, { ...written, pending: Pending.keep(written, this, { isBegun: true }) })
  }

  /** Whether the text of the message that is being edited has been changed. */
  #isEdited() {
    const id = this.editing.get()
    return id !== undefined && this.text.get() !== editableText(this.find(id))
  }

  /** All that was written here and may not have reached the server. Reactive. */
  unsent() {
    const sent = this.underWay.get().map(({ entry }) => entry.text)
    return joined([...sent, this.#draft().text, this.#isEdited() ? this.text.get() : '']).trim()
  }

  /** Whether a later page can't go on with this: what is off the record isn't stored, nor an edit of what was decrypted. */
  endsWithPage() {
    return this.#draft().isOffTheRecord || (this.#isEdited() && this.isSecret)
  }

  /** Takes over the draft that another tab has stored, unless words that were typed here would go. */
  follow() {
    const isApart = this.shared.isOthers() && this.#returned.some((pending) => pending.isCurrent())
    if (this.#isUnsaved || isApart) this.#saveLater()
    // What stands there may answer a message without a word yet, which isn't stored.
    else if (this.shared.hasChanged() || this.#returned.some((pending) => !pending.isCurrent())) this.#load()
  }

  /** Whether a later page has gone on with an edit or a sent text, while the browser kept this one in its memory. */
  isTakenOver() {
    const edits = [...this.#records.values()].flatMap(({ pending }) => pending ?? [])
    return [...this.underWay.get(), ...edits].some((pending) => !pending.isCurrent())
  }

  /** Shows the stored draft, behind what has come back into the box. */
  #load() {
    const present = this.#draft()
    const { isSecret } = present
    let draft = { ...present, ...this.shared.load(), caret: 0 }
    for (const pending of this.#returned.splice(0))
      if (pending.isCurrent()) draft = this.#merged({ ...emptyDraft, ...pending.entry, isSecret }, pending, draft)
    this.#setDraft(draft)
    this.#isOwn = false
  }

  /** Returns the content of the box and leaves in it only what is no part of that, so the user can keep typing. */
  take(left = emptyDraft): SubmittedDraft {
    // What is sent in secret is as secret as what was written so.
    this.#hold(this.text.get())
    const written = { ...this.#content(), editing: this.editing.get() }
    if (written.editing) this.#leaveEditing()
    else {
      this.#setContent({ ...left, isSecret: written.isSecret, isOffTheRecord: written.isOffTheRecord })
      this.#isOwn = left.text !== ''
      this.#saveLater()
    }
    return written
  }

  /**
   * Restores a text that failed to send, in front of anything typed since. If the two can't go as one message, it waits
   * until the other has been sent. Returns the composer that has it now, if the text is still wanted.
   */
  async giveBack(written: SubmittedDraft, pending: Pending): Promise<ChatMessages | undefined> {
    const isInWay = () => {
      const { text } = this.#draft()
      const isApart = standsAlone(written.text) || standsAlone(text)
      return text !== '' && !written.editing && isApart && pending.isCurrent()
    }
    if (nonreactive(isInWay)) toast.info(t('Text_comes_back', { text: escapeHTML(written.text.trim().slice(0, 100)) }))
    do await until(() => !this.isComposing.get() && !isInWay())
    while (nonreactive(isInWay))
    if (this.#heir) return this.#heir.giveBack(written, pending)
    if (!pending.isCurrent()) {
      pending.release()
      return undefined
    }
    const { _id } = pending.entry
    // If the user has edited the same message again, the newer text wins.
    const inHand = this.editing.get() === _id ? this.#content() : undefined
    const newer = inHand ?? this.#records.get(_id)
    if (written.editing && mayEdit(this.find(_id))) {
      this.#records.set(_id, { ...(newer ?? written), pending })
      // Don't interrupt the user: the text reappears when they next edit that message.
      const isWriting = this.editing.get() || (this.#isOwn && this.text.get())
      if (!isWriting) this.edit(_id)
      return this
    }
    if (inHand) this.#leaveEditing()
    const { text, isSecret, isOffTheRecord } = newer?.text ? newer : written
    pending.entry.text = text
    const draft = this.#merged({ ...written, isSecret, isOffTheRecord }, pending, this.#draft())
    // Whoever is typing in this very text goes on in it.
    if (inHand) draft.caret = draft.text.indexOf(text) + inHand.caret
    else this.#returnedAt = performance.now()
    this.#setDraft(draft)
    // What is stored is the older text.
    if (newer) this.#saveLater()
    return this
  }

  /** Leaves all that is unsent to the room's composer, once the thread has been deleted. */
  leaveTo(heir: ChatMessages) {
    this.#heir = heir
    this.clearEditing()
    for (const [id, edit] of this.#records) heir.#records.set(id, edit)
    const written = this.take()
    this.save()
    if (written.text) heir.giveBack(written, Pending.keep(written, heir))
  }

  /** Restored texts keep the order in which they were sent, and go in front of anything typed since. */
  #merged(returned: Draft, pending: Pending, present: Draft): Draft {
    const earlier = this.#returnedText()
    const isIntact = `${present.text}\n`.startsWith(`${earlier}\n`)
    // What the user has changed counts as typed.
    if (!isIntact) for (const changed of this.#returned.splice(0)) changed.release()
    this.#returned = [...this.#returned, pending].sort((a, b) => a.entry.at - b.entry.at)
    const text = joined([this.#returnedText(), isIntact ? present.text.slice(earlier.length + 1) : present.text])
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

  #returnedText() {
    return joined(this.#returned.map(({ entry }) => entry.text))
  }

  /** What has come back under somebody's hands steps aside for the next message, and comes again behind its first key. */
  #stepAside() {
    const text = this.text.get()
    const isTypingOn = performance.now() - this.#returnedAt < reactionTime && this.input?.selectionStart === text.length
    this.#returnedAt = Number.NEGATIVE_INFINITY
    if (!isTypingOn || !text || this.editing.get() || text !== this.#returnedText()) return
    const returned = this.#returned.map(({ entry }) => entry)
    const written = this.take({ ...this.#content(), text: '' })
    // Only what was chosen since then is for the next message.
    this.dropReplies(returned.flatMap(({ reply }) => reply ?? []))
    // Those that were sent after it may be refused yet.
    const pending = Pending.keep(written, this, { at: returned[0].at })
    this.save()
    setTimeout(() => this.giveBack(written, pending))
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
    this.editing.set(id)
    const written = this.#records.get(id) ?? { ...emptyDraft, text: editableText(message) }
    this.#setContent({ ...written, caret: 0, isSecret: written.isSecret || message.cipherText !== undefined })
    if (toStart) this.input?.setSelectionRange(0, 0)
    this.list?.reveal?.(id)
  }

  /** Cancels editing. A changed text is kept for the next edit of the same message. */
  clearEditing() {
    if (this.editing.get()) this.#leaveEditing(this.#isEdited() ? this.#content() : undefined)
  }

  /** Resets the box to the edited message's original text. Returns whether it had been changed. */
  resetToDraft() {
    const isChanged = this.#isEdited()
    if (isChanged) this.set(editableText(this.find(this.editing.get())))
    return isChanged
  }

  /**
   * Handles the keys that step through the user's own messages or cancel editing. Returns whether it handled the key.
   */
  keydown(event: KeyboardEvent) {
    const input = this.input!
    if (event.key.length === 1 && !event.ctrlKey && !event.metaKey) this.#stepAside()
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
    const others = this.reply.get().filter(({ _id }) => !done.some((message) => message._id === _id))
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

  /** The edit is over, unless an unsent text of it is to be kept. */
  #leaveEditing(unsent?: Draft) {
    const id = this.editing.get()!
    const { pending } = this.#records.get(id) ?? {}
    const isKept = unsent && !pending?.entry.isBegun
    if (!isKept) pending?.release()
    if (unsent) this.#records.set(id, { ...unsent, pending: isKept ? pending : undefined })
    else this.#records.delete(id)
    this.editing.set(undefined)
    this.#setContent(this.#saved)
  }

  /** The text behind an edit, or else what is in the box. */
  #draft() {
    return this.editing.get() ? this.#saved : this.#content()
  }

  #setDraft(draft: Draft) {
    if (this.editing.get()) this.#saved = draft
    else this.#setContent(draft)
  }

  #content(): Draft {
    const { isSecret, isOffTheRecord } = this
    const caret = this.input?.selectionEnd ?? 0
    const reply = this.reply.get()
    return { text: this.text.get(), caret, reply, mentionUser: this.mentionUser.get(), isSecret, isOffTheRecord }
  }

  #setContent({ text, caret, reply, mentionUser, isSecret, isOffTheRecord }: Draft) {
    this.isSecret = isSecret
    this.isOffTheRecord = isOffTheRecord
    this.reply.set(reply)
    this.mentionUser.set(mentionUser)
    this.#hold(text)
    this.isComposing.set(false)
    if (!this.input) return
    this.input.value = text
    this.input.setSelectionRange(caret || text.length, caret || text.length)
  }
}
