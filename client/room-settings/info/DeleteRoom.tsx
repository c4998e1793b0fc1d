/*
 * Puts the shared delete button behind the check of the room's type, so that a panel can include
 * it without asking first.
 */
import { Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import type { RoomRecord } from '../../foundation/data/records'
import { erase } from '../../rooms/roomActions'
import { DeleteButton } from '../../shell/widgets/RecordButtons'

export const DeleteRoom = (props: { room: RoomRecord }) => (
  <Show when={roomTypes.getConfig(props.room.t)?.canBeDeleted(props.room)}>
    <DeleteButton onClick={() => erase(props.room)} />
  </Show>
)
