import { Show } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { PopupList } from '../../../shell/widgets/PopupList'
import type { Suggestions } from './suggestions'

/** The open list, above the box. */
export const SuggestionPopup = (props: { suggestions: Suggestions }) => (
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
