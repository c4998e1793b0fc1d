import { Show } from 'solid-js'
import { ChatRoom } from '../../foundation/data/collections'
import { ReactiveVar } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import type { RoomPanelData } from '../../rooms/roomPanel'
import { RoomEditor } from './RoomEditor'
import { RoomInfo } from './RoomInfo'
import './info.css'

const RoomInfoPanel = template('channelSettings', {
  setup: (data: RoomPanelData) => ({
    room: () => ChatRoom.findOne(data.rid, { fields: { lastMessage: 0, lm: 0, msgs: 0, _updatedAt: 0 } }),
    editing: new ReactiveVar(false),
  }),
  view: ({ room, editing }, data) => (
    <Show when={room()}>
      {(shown) => (
        <Show when={editing.get()} fallback={<RoomInfo room={shown()} panel={data} onEdit={() => editing.set(true)} />}>
          <RoomEditor room={shown()} onCancel={() => editing.set(false)} />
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
