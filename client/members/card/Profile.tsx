/*
 * Draws the head of a user's card: picture, name, presence and the actions one can take. The
 * presence comes from the live `Users` record if that has a status, otherwise from the user that
 * was passed in. The actions are split at `buttons` into a row of buttons and a menu that opens at
 * the clicked button.
 */
import { Index, Show } from 'solid-js'
import { title } from '../../foundation/data/checks'
import { Users } from '../../foundation/data/collections'
import type { UserRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { Avatar } from '../../shell/look/Avatar'
import { Icon } from '../../shell/look/Icon'
import { Portrait } from '../../shell/widgets/Facts'
import { PresenceDot } from '../../shell/widgets/PresenceDot'
import { openActionMenu, type UserAction } from '../userActions'

/** How many actions are buttons; the rest go into the menu. */
const buttons = 2

/** The top of a user's card: who they are, and what one can do. */
export const Profile = (props: { user: UserRecord; actions: UserAction[] }) => {
  const name = () => title(props.user.name) || t('Unnamed')
  const presence = () => {
    const live = Users.findOne(props.user._id, { fields: { status: 1, statusText: 1 } })
    // Status and status text are taken from the same record, so a live status is not shown beside
    // an older text.
    return live?.status ? live : props.user
  }
  const status = () => presence().status ?? 'offline'
  // With five actions, two become buttons and `slice(2)` hands three to the menu; with two or
  // fewer there is no menu button. `Index` keeps the button elements when the list is built anew,
  // and `entry()` is read at the click, so the current action runs.
  return (
    <>
      <Portrait picture={<Avatar username={props.user.username} />}>
        <h3 class="pn-user-info__name" title={name()}>
          <bdi>{name()}</bdi>
        </h3>
        <Show when={props.user.username}>
          <p class="pn-line">@{props.user.username}</p>
        </Show>
        <p class="pn-portrait__status">
          <PresenceDot userId={props.user._id} status={status()} titled />
          <bdi>{title(presence().statusText)?.trim() || t(status())}</bdi>
        </p>
      </Portrait>
      <div class="pn-user-info__actions">
        <Index each={props.actions.slice(0, buttons)}>
          {(entry) => (
            <button type="button" class="pn-button pn-button--small" onClick={() => entry().action()}>
              <Icon name={entry().icon} />
              <span class="pn-line">{entry().name}</span>
            </button>
          )}
        </Index>
        <Show when={props.actions.length > buttons}>
          <button
            type="button"
            class="pn-tool"
            aria-label={t('More')}
            aria-haspopup="menu"
            onClick={({ currentTarget }) => openActionMenu(props.actions.slice(buttons), currentTarget)}
          >
            <Icon name="menu" />
          </button>
        </Show>
      </div>
    </>
  )
}
