/*
 * Shows one room either as information or as an editor, switched by a flag that belongs to the
 * panel. The room is looked up by its id and handed to whichever of the two is shown; without a
 * record nothing is drawn.
 */
import { Show } from 'solid-js'
import { ChatRoom } from '../../foundation/data/collections'
import { ReactiveVar } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import type { RoomPanelData } from '../../rooms/roomPanel'
import { RoomEditor } from './RoomEditor'
import { RoomInfo } from './RoomInfo'
import './info.css'

const RoomInfoPanel = template('channelSettings', {
  setup: (data: RoomPanelData) => {
    const editing = new ReactiveVar(false)
    return {
      // Leaves out fields that change with ordinary message traffic, so that a new message alone
      // does not bring a new record to the views below.
      room: () => ChatRoom.findOne(data.rid, { fields: { lastMessage: 0, lm: 0, msgs: 0, _updatedAt: 0 } }),
      isEditing: () => editing.get(),
      edit(on: boolean) {
        // The pressed button is about to go, and would take the focus with it.
        document.activeElement?.closest<HTMLElement>('.contextual-bar')?.focus()
        editing.set(on)
      },
    }
  },
  view: ({ room, isEditing, edit }, data) => (
    <Show when={room()}>
      {(shown) => (
        <Show when={isEditing()} fallback={<RoomInfo room={shown()} panel={data} onEdit={() => edit(true)} />}>
          <RoomEditor room={shown()} onCancel={() => edit(false)} />
        </Show>
      )}
    </Show>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    channelSettings: typeof RoomInfoPanel
  }
}
