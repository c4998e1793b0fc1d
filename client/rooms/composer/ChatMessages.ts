import { MessageTypes } from '../../foundation/chat/messageTypes'
import { ChatMessage } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { draftPrefix, storeDraft } from '../../foundation/users/drafts'
import { canEditMessage } from '../../foundation/users/permissions'
import { accounts } from '../../platform/accounts'
import { nonreactive, ReactiveVar, until } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { debounce } from '../../platform/timing'
import { isConfidential } from '../confidential'
import { receiveMessages } from '../history/upsertMessage'
import type { Pending } from './outbox'

/** What a box holds. */
interface Draft {
  text: string
  caret: number
  /** Messages that it answers. */
  reply: MessageRecord[]
  /** Whether it goes into the thread of the first of them. */
  mentionUser: boolean
}

const nothing: Draft = { text: '', caret: 0, reply: [], mentionUser: false }

/** What leaves the box at once, and comes back if the server refuses it. */
export interface Written extends Draft {
  /** The message whose new text it is. */
  editing?: string
}

export interface MessageList {
  messages(): MessageRecord[]
  /** Leads to where the next message will stand. */
  sendToBottom(): void
  /** Brings a message into sight, also one that is not drawn. */
  reveal?(id: string): void
}

export const isDescribed = ({ attachments }: MessageRecord) => attachments?.[0]?.description !== undefined

/** What there is to edit in a message: of a file, its description. */
export const editableText = (message: MessageRecord | undefined) =>
  message && isDescribed(message) ? String(message.attachments![0].description) : (message?.msg ?? '')

const isWritten = (message: MessageRecord) => !MessageTypes.isSystemMessage(message)

const mayEdit = (message: MessageRecord | undefined) =>
  message !== undefined &&
  isWritten(message) &&
  message.e2e !== 'pending' &&
  canEditMessage({ ...message, uid: message.u._id }, { sending: true })

const joined = (...texts: string[]) => texts.filter(Boolean).join('\n')

/** What a person is writing in one room or thread. It outlives the box on the screen, and its draft the page. */
export class ChatMessages {
  readonly rid: string
  readonly tmid?: string
  readonly text: ReactiveVar<string>
  readonly reply = new ReactiveVar<MessageRecord[]>([])
  /** Whether the next message goes into the thread of `reply`, instead of quoting it. */
  readonly mentionUser = new ReactiveVar(false)
  /** Whether the text was written while the room was confidential, or was decrypted. It must not leave in plain. */
  isSecret = false
  /** The message that is being edited. */
  readonly editing = new ReactiveVar<string | undefined>(undefined)
  /** Whether an input method is putting a word together. Given another text now, the box would hold that word twice. */
  readonly isComposing = new ReactiveVar(false)
  input?: HTMLTextAreaElement
  /** The list above the box. */
  list?: MessageList

  /** Under which the browser keeps the draft. */
  readonly key: string

  /** Whether something has been written here that the browser has yet to keep. */
  #isUnsaved = false
  /** The beginning of the text, if that has been sent before and came back. */
  #returned = ''
  /**
   * Texts that came back and that the user has not touched since. They stay out of the stored draft, which another tab
   * may be writing meanwhile.
   */
  readonly #untouched: Pending[] = []
  /** Edits that came back, by message id, until the user has dealt with them. */
  readonly #returnedEdits = new Map<string, Pending>()
  /** What stood in the box before a message was edited there. */
  #saved = nothing
  /** New texts of messages whose editing was broken off. */
  readonly #records = new Map<string, string>()
  #turn: Promise<unknown> = Promise.resolve()
  readonly #loggedOut = accounts.duringLogin((ended) => ended)
  readonly #saveSoon = debounce(() => this.save(), 1000)

  constructor(rid: string, tmid?: string) {
    this.rid = rid
    this.tmid = tmid
    this.key = draftPrefix + (tmid ? `${rid}_${tmid}` : rid)
    this.text = new ReactiveVar(localStorage.getItem(this.key) ?? '')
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
    // On a phone the keyboard would cover what the person came to read.
    if (matchMedia('(min-device-width: 500px)').matches) this.input?.focus({ preventScroll: true })
  }

  /** Hears what the box holds now. */
  changed(text: string) {
    this.text.set(text)
    this.isSecret = text !== '' && (this.isSecret || nonreactive(() => isConfidential(this.rid)))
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
    if (!this.#isUnsaved || this.#loggedOut.aborted) return
    storeDraft(this.key, this.editing.get() ? this.#saved.text : this.text.get())
    for (const pending of this.#untouched.splice(0)) pending.release()
    this.#isUnsaved = false
  }

  /** Shows the draft that another tab has stored, unless something newer stands here. */
  follow(draft: string) {
    if (this.#isUnsaved) return
    const text = joined(...this.#untouched.map(({ entry }) => entry.text ?? ''), draft)
    if (this.editing.get()) this.#saved = { ...this.#saved, text }
    else this.set(text)
    this.#isUnsaved = false
  }

  /** Empties the box, so that the person can go on writing. */
  take(): Written {
    const written = { ...this.#content(), editing: this.editing.get() }
    if (written.editing) this.#leaveEditing()
    else this.#put(nothing)
    return written
  }

  /** Takes back what could not be sent, before whatever has been written since. */
  async giveBack({ editing, ...written }: Written, pending: Pending) {
    await until(() => !this.isComposing.get())
    if (!pending.isCurrent()) return pending.release()
    const wasUnsaved = this.#isUnsaved
    const { _id } = pending.entry
    // Where the user has gone on editing the same message, only the newer text counts.
    const newer = this.editing.get() === _id ? this.text.get() : this.#records.get(_id)
    if (editing && mayEdit(this.find(editing))) {
      this.#returnedEdits.set(_id, pending)
      this.#records.set(_id, newer ?? written.text)
      // Whoever is at something else finds it when they edit that message again.
      if (wasUnsaved || this.editing.get()) return
      this.edit(_id)
      this.reply.set(written.reply)
    } else {
      if (this.editing.get() === _id) this.#leaveEditing()
      const returned = { ...written, text: newer || written.text }
      if (this.editing.get()) this.#saved = this.#merged(returned, this.#saved)
      else this.#put(this.#merged(returned, this.#content()))
      this.#untouched.push(pending)
    }
    this.#isUnsaved = wasUnsaved || newer !== undefined
  }

  /** Several texts that come back keep their order, before whatever has been written since. */
  #merged(returned: Draft, present: Draft): Draft {
    const earlier = present.text.startsWith(this.#returned) ? this.#returned : ''
    this.#returned = joined(earlier, returned.text)
    const text = joined(this.#returned, present.text.slice(earlier.length).replace(/^\n/, ''))
    const answer = present.reply.length > 0 ? present : returned
    return { ...answer, text, caret: text.length - present.text.length + present.caret }
  }

  /** Messages leave in the order in which they were written, however long one of them takes. */
  inTurn<R>(work: () => Promise<R>) {
    const done = this.#turn.then(work, work)
    this.#turn = done
    return done
  }

  /** Puts a message into the box to be edited. What stands there comes back afterwards. */
  edit(id: string, toStart = false) {
    const message = this.find(id)
    if (!mayEdit(message)) return
    this.clearEditing()
    this.#saved = this.#content()
    this.reply.set([])
    this.editing.set(id)
    this.set(this.#records.get(id) ?? editableText(message), toStart ? 0 : undefined)
    this.isSecret ||= message?.cipherText !== undefined
    this.input?.focus()
    this.list?.reveal?.(id)
  }

  /** Breaks off editing. A changed text is there again when the same message is edited again. */
  clearEditing() {
    const id = this.editing.get()
    if (!id) return
    const text = this.text.get()
    this.#leaveEditing()
    if (text !== editableText(this.find(id))) this.#records.set(id, text)
  }

  /** Puts the text of the edited message back into the box; tells whether it had been changed. */
  resetToDraft() {
    const text = editableText(this.find(this.editing.get()))
    const isChanged = text !== this.text.get()
    if (isChanged) this.set(text)
    return isChanged
  }

  /** Answers the keys that lead through one's own messages and out of editing; tells whether this was one. */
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

  cancelReply({ _id }: MessageRecord) {
    this.reply.set(this.reply.get().filter((message) => message._id !== _id))
    this.input?.focus()
  }

  /** Quotes the message that the address names. */
  async restoreReplies(id: string) {
    const fetched = async () => receiveMessages([(await realtime.call('getSingleMessage', id))!])
    const message = this.find(id) ?? (await fetched().catch(() => []))[0]
    if (message) this.reply.set([message])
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

  #content(): Draft {
    const caret = this.input?.selectionEnd ?? 0
    return { text: this.text.get(), caret, reply: this.reply.get(), mentionUser: this.mentionUser.get() }
  }

  #put({ text, caret, reply, mentionUser }: Draft) {
    this.reply.set(reply)
    this.mentionUser.set(mentionUser)
    this.set(text, caret || text.length)
  }
}
