/*
 * Draws a button for deleting a room while the configuration of the room's type permits it. A type
 * without a configuration gives undefined here, which Show treats as a refusal.
 */
import { Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import type { RoomRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { erase } from '../../rooms/roomActions'
import { Icon } from '../../shell/look/Icon'

export const DeleteButton = (props: { room: RoomRecord }) => (
  <Show when={roomTypes.getConfig(props.room.t)?.canBeDeleted(props.room)}>
    <button type="button" class="pn-button pn-button--outline room-info__delete" onClick={() => erase(props.room._id)}>
      <Icon name="trash" />
      {t('Delete')}
    </button>
  </Show>
)
