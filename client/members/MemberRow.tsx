/*
 * Renders one member as a row with two buttons, one for the user and one that opens a menu through
 * onMenu. Presence and time offset are looked up by the user's id, while the ignored flag and the
 * viewer's own offset come from the list.
 */
import { Show } from 'solid-js'
import { Users } from '../foundation/data/collections'
import type { UserRef } from '../foundation/data/records'
import { t } from '../foundation/language/texts'
import { displayName } from '../foundation/users/people'
import { presenceOf } from '../foundation/users/presence'
import { computed } from '../platform/reactivity'
import { Avatar } from '../shell/look/Avatar'
import { Icon } from '../shell/look/Icon'
import { PresenceDot } from '../shell/widgets/PresenceDot'
import { offsetText } from './offsetText'

interface Props {
  user: UserRef
  ignored: boolean
  ownOffset?: number
  /**
   * Receives the clicked button and its parent element, the list item, so the button must stay a
   * direct child of the row.
   */
  onMenu: (button: HTMLElement, row: HTMLElement) => void
}

export const MemberRow = (props: Props) => {
  const status = computed(() => presenceOf(props.user._id))
  const name = () => displayName(props.user)
  const note = () => {
    const offset = Users.findOne(props.user._id, { fields: { utcOffset: 1 } })?.utcOffset
    // Compares with undefined so that an offset of 0 still counts. With offset 2 and ownOffset 1
    // the note shows the offset, unless the user is offline; if ownOffset is unknown, any known
    // offset counts as different.
    const differs = status() !== 'offline' && offset !== undefined && offset !== props.ownOffset
    return [props.ignored && `(${t('Ignored')})`, differs && offsetText(offset)].filter(Boolean).join(' ')
  }
  return (
    <li class="pn-row pn-member-list__user">
      <button type="button" class="pn-member-list__link user-card-message" data-username={props.user.username}>
        <span aria-hidden="true">
          <Avatar username={props.user.username} />
        </span>
        <PresenceDot userId={props.user._id} named />
        <span class="pn-line">{name()}</span>
        <Show when={note()}>
          <span class="pn-row__note">{note()}</span>
        </Show>
      </button>
      <button
        type="button"
        class="pn-tool pn-tool--small"
        aria-label={`${t('More')}: ${name()}`}
        aria-haspopup="menu"
        onClick={({ currentTarget }) => props.onMenu(currentTarget, currentTarget.parentElement!)}
      >
        <Icon name="menu" />
      </button>
    </li>
  )
}
