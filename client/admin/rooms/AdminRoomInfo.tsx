/*
 * Draws the side panel in which one chosen room is shown and its properties are edited one at a
 * time. The outer template does no more than tie an editor to the room's id; the editor looks up
 * the owner, asks for permissions and lays out the rows. The built-in rows take the room and the
 * right to edit from one helper, and their change functions from roomChanges. A single variable,
 * handed down by context, names the open row, so rows added through ChannelSettings share it with
 * the built-in ones.
 */
import { Key } from '@solid-primitives/keyed'
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { hasAllPermission, type Permission } from '../../foundation/users/permissions'
import { loaded } from '../../platform/loaded'
import { ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { Include, template } from '../../platform/templates'
import { ChannelSettings } from '../../rooms/ChannelSettings'
import { erase } from '../../rooms/roomActions'
import type { ParlonetTabBar } from '../../shell/TabBar'
import { givenName } from '../../shell/widgets/cleanName'
import { Panel, PanelBody, PanelFooter } from '../../shell/widgets/Panel'
import { DeleteButton } from '../../shell/widgets/RecordButtons'
import { Editing, FieldRow, RoomField, trueOrFalse } from './RoomField'
import { type ChosenRoom, rename, setArchived, setReadOnly, setTopic, setType } from './roomChanges'

type PanelData = ChosenRoom & { tabBar: ParlonetTabBar }

/** Each room gets a fresh editor, so nothing typed for one can be saved to another. */
export const AdminRoomInfo = template('adminRoomInfo', {
  // The list of one or no room is keyed by _id. A newer record of the same room updates the editor
  // in place, while another id builds a new editor with its own editing variable.
  view: (_, data: Omit<PanelData, 'room'> & Partial<PanelData>) => (
    <Key each={data.room && [data.room]} by="_id" fallback={<p class="pn-empty">{t('Choose_a_room')}</p>}>
      {(room) => <RoomEditor room={room()} onSuccess={data.onSuccess} tabBar={data.tabBar} />}
    </Key>
  ),
})

const RoomEditor = template('adminRoomEditor', {
  setup: (data: PanelData) => {
    // Reading the id once is enough, because an editor lives for a single room. The rest of the
    // record is read from data.room when needed, since it changes after a save.
    const rid = data.room._id
    const { onSuccess } = data
    // Its failure is not told: the room can be edited without knowing its owner.
    const owner = loaded(async () => {
      const holders = await realtime.call('getRoomRoles', rid)
      // With several owners the last one in the list is shown; with none the result is undefined.
      return holders.findLast(({ roles }) => roles.includes('owner'))?.u
    })
    return {
      editing: new ReactiveVar<string | undefined>(undefined),
      // The dots hold the row's place while the call runs. Afterwards the username stands in for a
      // missing or empty name, and with neither the row disappears.
      owner: () => (owner.loading() ? '…' : owner.value()?.name || owner.value()?.username),
      // Shared by the built-in rows: after a saved change the whole panel closes, not just the
      // row's form.
      field: () => ({ of: data, editable: hasAllPermission('edit-room', rid), onSaved: () => data.tabBar.close() }),
      options: () => ChannelSettings.getOptions({}, 'admin-room'),
      // The permission follows the room's type: a channel, c, needs delete-c and a private group,
      // p, needs delete-p. The cast tells the compiler that the joined text is a known name.
      canDelete: () => hasAllPermission(`delete-${data.room.t}` as Permission),
      // The word deleted takes the place of the changed fields, which tells the page to drop the
      // room instead of merging something into it.
      remove: () => erase(data.room, () => onSuccess(rid, 'deleted')),
    }
  },
  // A direct room, type d, shows just its topic and the added options. A missing topic becomes an
  // empty text and missing flags become false, because a radio row finds its label by strict
  // comparison and undefined would match neither option.
  view: ({ editing, owner, field, options, canDelete, remove }, data) => (
    <Panel>
      <PanelBody>
        <ul class="admin-room__fields">
          <Editing.Provider value={editing}>
            <Show when={data.room.t !== 'd'}>
              <RoomField {...field()} name="roomName" label={t('Name')} value={givenName(data.room)} change={rename} />
              <Show when={owner()}>
                <li>
                  <FieldRow label={t('Owner')}>{owner()}</FieldRow>
                </li>
              </Show>
            </Show>
            <RoomField {...field()} name="roomTopic" label={t('Topic')} value={data.room.topic ?? ''} change={setTopic}>
              <Include name="inlineText" data={{ text: data.room.topic }} />
            </RoomField>
            <Show when={data.room.t !== 'd'}>
              <RoomField
                {...field()}
                name="roomType"
                label={t('Type')}
                value={data.room.t}
                options={[
                  { value: 'c', label: t('Channel') },
                  { value: 'p', label: t('Private_Group') },
                ]}
                change={setType}
              />
              <RoomField
                {...field()}
                name="archivationState"
                label={t('Room_archivation_state')}
                value={Boolean(data.room.archived)}
                options={[
                  { value: true, label: t('Room_archivation_state_true') },
                  { value: false, label: t('Room_archivation_state_false') },
                ]}
                change={setArchived}
              />
              <RoomField
                {...field()}
                name="readOnly"
                label={t('Read_only_channel')}
                value={Boolean(data.room.ro)}
                options={trueOrFalse()}
                change={setReadOnly}
              />
            </Show>
            <Key each={options()} by="id">
              {(option) => <Include name={option().template} data={option().data} />}
            </Key>
          </Editing.Provider>
        </ul>
      </PanelBody>
      <Show when={canDelete()}>
        <PanelFooter>
          <DeleteButton onClick={remove} />
        </PanelFooter>
      </Show>
    </Panel>
  ),
})
