import { createUniqueId, type JSX, onCleanup, Show } from 'solid-js'
import { callbacks } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { getUserPreference, prefers } from '../../foundation/users/preferences'
import { accounts } from '../../platform/accounts'
import { isComposing } from '../../platform/composing'
import { isDesktop } from '../../platform/host'
import { autorun } from '../../platform/reactivity'
import { Include } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'
import { isOffTheRecord } from '../confidential'
import { OffTheRecordMark } from '../OffTheRecordMark'
import type { ChatMessages } from './ChatMessages'
import { formatByKey } from './formatting'
import { MsgTyping } from './MsgTyping'
import { send } from './send'
import { commands, previewedCommand } from './suggestions/commands'
import { emojis, reactions } from './suggestions/emoji'
import { people } from './suggestions/people'
import { rooms } from './suggestions/rooms'
import { SuggestionPopup } from './suggestions/SuggestionPopup'
import { createSuggestions } from './suggestions/suggestions'
import { insertText, keepFocus } from './textField'

/** More characters than the box can show at its full height, so the rest need not be measured. */
const maxMeasuredLength = 5000

const sendsOnEnter = () => {
  const choice = getUserPreference(accounts.userId(), 'sendOnEnter')
  return choice === 'desktop' ? isDesktop : choice !== 'alternative'
}

/**
 * The text area and its key handling. It has no maximum length: the browser would cut a pasted text without a word, while
 * `send` gives back one that is too long. Children are rendered beside it, inside the frame.
 */
export const TextBox = (props: { composer: ChatMessages; children: JSX.Element }) => {
  // The composer never changes for a given box, so destructuring is safe.
  const { composer } = props
  const { rid } = composer
  // Makes a click anywhere in the frame focus the text area, not the first button.
  const id = createUniqueId()
  const suggestions = createSuggestions(composer, [people(rid), rooms(rid), commands(rid), emojis, reactions])
  const isOpen = () => suggestions.items().length > 0
  // The send button empties the box without an input event.
  autorun(() => composer.text.get() || suggestions.close())

  const attach = (input: HTMLTextAreaElement) => {
    composer.initializeInput(input)
    onCleanup(() => composer.initializeInput(undefined))
  }

  const write = () => {
    const { value } = composer.input!
    composer.changed(value)
    suggestions.look()
    if (value.trim()) MsgTyping.start(rid)
    else MsgTyping.stop(rid)
  }

  const leave = () => {
    suggestions.close()
    // The user may continue in the same room in another window.
    composer.save()
  }

  const pressEnter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return false
    const isModified = event.shiftKey || event.ctrlKey || event.altKey || event.metaKey
    if (isModified === sendsOnEnter()) insertText(composer.input!, '\n')
    // Key repeat would also send the draft that is restored after an edit.
    else if (!event.repeat) send(composer)
    return true
  }

  const press = (event: KeyboardEvent) => {
    if (isComposing(event)) return
    if (event.key.length === 1 && !event.ctrlKey && !event.metaKey) composer.keepApart()
    const isOurs =
      formatByKey(event, composer.input!) || suggestions.press(event) || pressEnter(event) || composer.keydown(event)
    if (!isOurs) return
    event.preventDefault()
    event.stopPropagation()
  }

  const pickEmoji = ({ currentTarget: source }: { currentTarget: HTMLElement }) =>
    callbacks.run('pick-emoji', { source, pick: (name: string) => insertText(composer.input!, `:${name}: `) })

  return (
    <>
      <SuggestionPopup suggestions={suggestions} />
      <label
        for={id}
        class="pn-message-box__container"
        classList={{ editing: composer.editing.get() !== undefined, otr: isOffTheRecord(rid) }}
      >
        <button
          type="button"
          class="pn-tool emoji-picker-icon"
          aria-label={t('Emoji')}
          aria-haspopup="dialog"
          disabled={!prefers('useEmojis')}
          onMouseDown={keepFocus}
          onClick={pickEmoji}
        >
          <Icon name="emoji" />
        </button>
        <span class="pn-message-box__text" data-text={composer.text.get().slice(0, maxMeasuredLength)}>
          {/* biome-ignore lint/a11y/useAriaPropsSupportedByRole: it is a combobox while a list is open */}
          <textarea
            ref={attach}
            id={id}
            class="pn-message-box__textarea js-input-message"
            name="msg"
            rows={1}
            placeholder={t('Message')}
            aria-label={t(composer.editing.get() ? 'Message_editing' : 'Message')}
            enterkeyhint={sendsOnEnter() ? 'send' : 'enter'}
            role={isOpen() ? 'combobox' : undefined}
            aria-expanded={isOpen() || undefined}
            aria-controls={isOpen() ? suggestions.id : undefined}
            aria-activedescendant={isOpen() ? suggestions.active() : undefined}
            onInput={write}
            onKeyDown={press}
            onKeyUp={suggestions.look}
            onClick={suggestions.look}
            onFocus={suggestions.look}
            onBlur={leave}
            onCompositionStart={() => composer.isComposing.set(true)}
            onCompositionEnd={() => composer.isComposing.set(false)}
          />
        </span>
        <OffTheRecordMark rid={rid} />
        {props.children}
      </label>
      <Show when={!isOpen() && !composer.editing.get() && previewedCommand(composer.text.get(), rid)}>
        <Include name="messagePopupSlashCommandPreview" data={{ composer }} />
      </Show>
    </>
  )
}
