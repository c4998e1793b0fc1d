import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { Avatar } from '../look/Avatar'
import { Icon } from '../look/Icon'
import './tags.css'

/** A chip for a chosen item. A click removes it, if `onRemove` is given. */
export const Tag = (props: { text: string; username?: string; title?: string; onRemove?: () => void }) => (
  <button
    type="button"
    class="pn-tags__tag"
    disabled={!props.onRemove}
    title={props.title}
    aria-label={props.onRemove && `${t('Remove')} ${props.text}`}
    onClick={() => props.onRemove?.()}
  >
    <Show when={props.username}>
      <Avatar username={props.username} />
    </Show>
    <bdi class="pn-line">{props.text}</bdi>
    <Show when={props.onRemove}>
      <Icon name="cross" class="pn-tags__tag-icon" />
    </Show>
  </button>
)
