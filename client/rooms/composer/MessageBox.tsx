/*
 * Draws the footer under a message list and ties it to a composer that outlives the view. Setup
 * fetches the composer for the room and thread, lends it the list, and starts the reactive work
 * for typing, focus and a reply named in the URL. The view then chooses by access: a join bar, a
 * blocked or read-only notice, or the text box with its previews, buttons and tools. The
 * composer's text and editing state decide which of those buttons show.
 */
import { createUniqueId, For, onCleanup, Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import type { MessageRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { isRepeated } from '../../platform/doubleClicks'
import { autorun, computed, session } from '../../platform/reactivity'
import { router } from '../../platform/router'
import { Include, type Slot, template, whenDrawn } from '../../platform/templates'
import { Layout } from '../../shell/layoutSwitch'
import { Icon } from '../../shell/look/Icon'
import { ToolButton } from '../../shell/widgets/ToolButton'
import { RoomManager } from '../RoomManager'
import { accessTo } from './access'
import type { MessageList } from './ChatMessages'
import './composer.css'
import { composerFor } from './composers'
import { MsgTyping } from './MsgTyping'
import { send } from './send'
import { TextBox } from './TextBox'
import { TypingLine } from './TypingLine'
import { keepFocus } from './textField'

/**
 * The box's data is itself a message list, which is why setup can hand the whole object to the
 * composer.
 */
interface MessageBoxData extends MessageList {
  rid: string
  /** Set in a thread's box. */
  tmid?: string
}

/** The footer of a room or thread: the composer, or the reason the user can't write. */
export const MessageBox = template('messageBox', {
  setup: (data: MessageBoxData) => {
    // Read once, so the composer and the subscriptions below stay bound to this room and thread
    // for the life of the view.
    const { rid, tmid } = data
    const composer = composerFor(rid, tmid)
    composer.list = data
    // The composer outlives this view, so it must not keep the list's DOM alive.
    onCleanup(() => {
      composer.list = undefined
    })
    // A room that is renamed is left and shown again at once, and leaves the focus where it is.
    const isShown = computed(() => tmid !== undefined || RoomManager.shownRoom() === rid)

    // Only a room's own box manages the typing stream. Listeners are kept by room id, so if a
    // thread's box also called cancel when it closed, the room's box would lose its listener and
    // its list of typists.
    if (!tmid) {
      MsgTyping.addStream(rid)
      onCleanup(() => MsgTyping.cancel(rid))
    }
    // Asks for the focus whenever the box becomes the shown one. A thread's box counts as shown
    // from the start, so it asks as soon as it is created.
    autorun(() => {
      if (isShown()) whenDrawn(() => composer.requestInputFocus())
    })
    // Moves the reply named in the URL into the composer. The parameter is left alone by thread
    // boxes and by rooms that aren't shown, so it waits for the box of the room on display. Once
    // it is cleared, a rerun stops at the first check.
    autorun(() => {
      const answered = router.query('reply')
      if (!answered || tmid || !isShown()) return
      composer.restoreReplies(answered)
      // Clear the parameter, or the next room would quote the message too.
      router.setQuery({ reply: undefined }, { replace: true })
    })

    return {
      composer,
      id: createUniqueId(),
      /** An empty edit can be sent too: it deletes the message. */
      hasText: () => Boolean(composer.text.get() || composer.editing.get()),
      access: computed(() => accessTo(rid)),
      // The strict comparison keeps the bar away while the setting has no value yet.
      hasFormatting: () => !tmid && !Layout.isEmbedded() && settings.get('Message_ShowFormattingTips') === true,

      // Clicking Cancel can take the focus from the text area, so it is given back here. The input
      // is optional because a composer can exist without a text area.
      cancelEditing() {
        composer.clearEditing()
        composer.input?.focus()
      },
    }
  },
  // The nesting sets which state wins: mustJoinFirst replaces all the rest, and a room both
  // blocked and read-only shows the blocked notice. In the text box, a user who can't send yet
  // sees the join button only while there is no text; after that the send button shows instead.
  // For a user who can send, messageBoxActions stays included and is told through its hidden flag
  // to give way to the send button.
  view: ({ composer, id, access, hasText, hasFormatting, cancelEditing }, data) => (
    <div
      class="pn-message-box"
      classList={{ 'pn-message-box--embedded': Layout.isEmbedded() }}
      data-rid={data.rid}
      data-tmid={data.tmid}
    >
      <Show
        when={!access().mustJoinFirst}
        fallback={<Include name="messageBoxNotSubscribed" data={{ rid: data.rid }} />}
      >
        <Show when={session.get('uploading')?.length}>
          <Include name="uploadProgress" data={{ inThread: data.tmid !== undefined }} />
        </Show>
        <Show when={!data.tmid}>
          <TypingLine rid={data.rid} />
        </Show>
        <Show
          when={!access().isBlocked && !access().isReadOnly}
          fallback={
            <div class="pn-message-box__cannot-send">
              <Show when={!access().isBlocked} fallback={t('room_is_blocked')}>
                <Include name="messageBoxReadOnly" data={{ rid: data.rid, isSubscribed: access().isMember }} />
              </Show>
            </div>
          }
        >
          <span id={`${id}-place`} hidden>
            {[data.tmid && t('Thread'), roomTypes.nameOf(data.rid)].filter(Boolean).join(', ')}
          </span>
          <div id={`${id}-replies`} class="reply-preview__wrap">
            <For each={composer.reply.get()}>
              {(message) => (
                <Include
                  name="messageBoxReplyPreview"
                  data={{
                    message,
                    inThread: composer.mentionUser.get(),
                    onCancel: () => composer.cancelReply(message),
                  }}
                />
              )}
            </For>
          </div>
          <Show when={composer.editing.get()}>
            <div class="pn-message-box__editing">
              {t('Message_editing')}
              <ToolButton icon="cross" label={t('Cancel')} class="pn-tool--small" onClick={cancelEditing} />
            </div>
          </Show>
          <TextBox composer={composer} describedBy={`${id}-place ${id}-replies`}>
            <Show when={!hasText() && !access().canSend}>
              <Include name="messageBoxJoin" data={{ rid: data.rid }} />
            </Show>
            <Show when={access().canSend}>
              <Include name="messageBoxAudioMessage" data={{ rid: data.rid, tmid: data.tmid, hasText: hasText() }} />
              <Include name="messageBoxActions" data={{ rid: data.rid, tmid: data.tmid, hidden: hasText() }} />
            </Show>
            <button
              type="button"
              class="pn-tool pn-message-box__send"
              aria-label={t('Send')}
              // Hidden, not removed: changing the DOM would split the browser's undo history after the first character.
              hidden={!hasText()}
              onMouseDown={keepFocus}
              // The first click on an edit gives back the draft, which the second must not send.
              onClick={(event) => !isRepeated(event) && send(composer)}
            >
              <Icon name="send" />
            </button>
          </TextBox>
          <div class="pn-message-box__tools">
            <Show when={access().canSend}>
              <Include
                name="messageBoxActionRow"
                data={{ rid: data.rid, tmid: data.tmid }}
                otherwise={<div class="pn-message-box__action-label" />}
              />
            </Show>
            <Show when={hasFormatting()}>
              <Include
                name="formattingBar"
                data={{ input: () => composer.input }}
                otherwise={<div class="pn-message-box__toolbar-formatting" />}
              />
            </Show>
          </div>
        </Show>
      </Show>
    </div>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    messageBoxActions: Slot<{ rid: string; tmid?: string; hidden: boolean }>
    messageBoxActionRow: Slot<{ rid: string; tmid?: string }>
    /**
     * A function rather than the element, because the text area may be missing when the bar is
     * drawn; undefined stands for that case.
     */
    formattingBar: Slot<{ input(): HTMLTextAreaElement | undefined }>
    messageBoxAudioMessage: Slot<{ rid: string; tmid?: string; hasText: boolean }>
    uploadProgress: Slot<{ inThread: boolean }>
    messageBoxReplyPreview: Slot<{ message: MessageRecord; inThread: boolean; onCancel(): void }>
  }
}
