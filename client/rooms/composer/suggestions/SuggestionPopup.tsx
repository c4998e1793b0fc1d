/*
 * Fills the place above the box with one of two lists: suggestions for the word being typed, or
 * the server's previews for a slash command. The setup creates the suggestions, offers them to the
 * composer and works out whether previews are due, and the view draws whichever applies.
 */
import { Show } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { autorun } from '../../../platform/reactivity'
import { fillSlot, Include, whenDrawn } from '../../../platform/templates'
import { PopupList } from '../../../shell/widgets/PopupList'
import { commands, previewedCommand } from './commands'
import { emojis, reactions } from './emoji'
import { people } from './people'
import { rooms } from './rooms'
import { createSuggestions, type Suggestions } from './suggestions'

/** The open list, above the box. */
const SuggestionPopup = (props: { suggestions: Suggestions }) => (
  <Show when={props.suggestions.items().length > 0 && props.suggestions.title()}>
    {(title) => (
      <div class="message-popup">
        <h3 class="message-popup__title">{t(title())}</h3>
        <PopupList
          id={props.suggestions.id}
          label={t(title())}
          items={props.suggestions.items()}
          template_item={props.suggestions.template()}
          selected={props.suggestions.place()}
          onPoint={props.suggestions.select}
          onClick={props.suggestions.choose}
        />
      </div>
    )}
  </Show>
)

fillSlot('composerSuggestions', {
  setup({ composer, offer }) {
    const { rid } = composer
    const suggestions = createSuggestions(composer, [people(rid), rooms(rid), commands(rid), emojis, reactions])
    offer(suggestions)
    // The send button empties the box without an input event.
    autorun(() => composer.text.get() || suggestions.close())
    // Something may have been typed before this has loaded.
    whenDrawn(() => composer.input === document.activeElement && suggestions.look())
    // Previews wait until there are no suggestions, so the two lists never show together. They
    // also stay away while a message is being edited.
    const isIdle = () => suggestions.items().length === 0 && !composer.editing.get()
    // The call itself only serves as a yes or no here. It changes with each letter of the
    // arguments, but the popup stays in place as long as there is one.
    return { suggestions, isPreviewed: () => isIdle() && previewedCommand(composer.text.get(), rid) }
  },
  view: ({ suggestions, isPreviewed }, { composer }) => (
    <>
      <SuggestionPopup suggestions={suggestions} />
      <Show when={isPreviewed()}>
        <Include name="messagePopupSlashCommandPreview" data={{ composer }} />
      </Show>
    </>
  ),
})
