import { createUniqueId, type JSX, onCleanup } from 'solid-js'
import { callbacks } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { getUserPreference, prefers } from '../../foundation/users/preferences'
import { accounts } from '../../platform/accounts'
import { isComposing } from '../../platform/composing'
import { isDesktop } from '../../platform/host'
import { ReactiveVar } from '../../platform/reactivity'
import { Include, type Slot } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'
import { isOffTheRecord } from '../confidential'
import { OffTheRecordMark } from '../OffTheRecordMark'
import type { ChatMessages } from './ChatMessages'
import { formatByKey } from './formatting'
import { MsgTyping } from './MsgTyping'
import { send } from './send'
import type { Suggestions } from './suggestions/suggestions'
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
export const TextBox = (props: { composer: ChatMessages; describedBy: string; children: JSX.Element }) => {
  // The composer never changes for a given box, so destructuring is safe.
  const { composer } = props
  const { rid } = composer
  // Makes a click anywhere in the frame focus the text area, not the first button.
  const id = createUniqueId()
  const offered = new ReactiveVar<Suggestions | undefined>(undefined)
  /** The open list of suggestions. */
  const suggestions = () => (offered.get()?.items().length ? offered.get() : undefined)
  const look = () => offered.get()?.look()

  const attach = (input: HTMLTextAreaElement) => {
    composer.initializeInput(input)
    onCleanup(() => composer.initializeInput(undefined))
  }

  const write = () => {
    const { value } = composer.input!
    composer.changed(value)
    look()
    if (value.trim()) MsgTyping.start(rid)
    else MsgTyping.stop(rid)
  }

  const leave = () => {
    offered.get()?.close()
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
    const isOurs =
      formatByKey(event, composer.input!) || offered.get()?.press(event) || pressEnter(event) || composer.keydown(event)
    if (!isOurs) return
    event.preventDefault()
    event.stopPropagation()
  }

  const pickEmoji = ({ currentTarget: source }: { currentTarget: HTMLElement }) =>
    callbacks.run('pick-emoji', { source, pick: (name: string) => insertText(composer.input!, `:${name}: `) })

  return (
    <>
      <Include name="composerSuggestions" data={{ composer, offer: (lists) => offered.set(lists) }} />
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
            aria-describedby={props.describedBy}
            enterkeyhint={sendsOnEnter() ? 'send' : 'enter'}
            role={suggestions() && 'combobox'}
            aria-expanded={suggestions() && true}
            aria-controls={suggestions()?.id}
            aria-activedescendant={suggestions()?.active()}
            onInput={write}
            onKeyDown={press}
            onKeyUp={look}
            onClick={look}
            onFocus={look}
            onBlur={leave}
            onCompositionStart={() => composer.isComposing.set(true)}
            onCompositionEnd={() => composer.isComposing.set(false)}
          />
        </span>
        <OffTheRecordMark rid={rid} />
        {props.children}
      </label>
    </>
  )
}

declare module '../../platform/templates' {
  interface Templates {
    composerSuggestions: Slot<{ composer: ChatMessages; offer(lists: Suggestions): void }>
  }
}
