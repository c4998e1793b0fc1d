import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { Avatar } from '../look/Avatar'
import { Icon } from '../look/Icon'

/** Something that was chosen. A click takes it back. */
export const Tag = (props: { text: string; username?: string; onRemove: () => void }) => (
  <button
    type="button"
    class="pn-tags__tag"
    aria-label={`${t('Remove')} ${props.text}`}
    onClick={() => props.onRemove()}
  >
    <Show when={props.username}>
      <Avatar username={props.username} />
    </Show>
    <bdi class="pn-line">{props.text}</bdi>
    <Icon name="cross" class="pn-tags__tag-icon" />
  </button>
)
