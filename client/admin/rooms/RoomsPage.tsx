/*
 * Lists rooms in a paged table that can be narrowed by text and by type, and opens a side panel
 * for the room that is clicked. The search text and the ticked types are reactive values which the
 * pager passes to fetchRooms with each offset. The clicked record is held apart from the rows. It
 * goes to the panel together with onSuccess, through which a saved change comes back, updates that
 * record and reloads the list.
 */
import { For, Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import type { RoomRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { getAvatarURL } from '../../foundation/users/avatars'
import { hasAllPermission } from '../../foundation/users/permissions'
import { ReactiveVar } from '../../platform/reactivity'
import { pager } from '../../platform/requests'
import { template } from '../../platform/templates'
import { ChannelSettings } from '../../rooms/ChannelSettings'
import { Checkbox } from '../../shell/forms/Checkbox'
import { PagedTable } from '../../shell/lists/PagedTable'
import { ResultCount } from '../../shell/lists/ResultCount'
import { SearchField } from '../../shell/lists/SearchField'
import { Avatar } from '../../shell/look/Avatar'
import { Icon } from '../../shell/look/Icon'
import { Page } from '../../shell/pages/Page'
import type { TabButton } from '../../shell/TabBar'
import { FlexTabBar } from '../../shell/widgets/FlexTabBar'
import { chosenRow } from '../lists/chosenRow'
import { noResults, Titled } from '../lists/listParts'
import { pageSize } from '../lists/listRequests'
import { pagePanel } from '../lists/pagePanel'
import { AdminRoomInfo } from './AdminRoomInfo'
import { ChannelSettingsDefault } from './ChannelSettingsDefault'
import './rooms.css'

/**
 * The order of the keys is the order of the checkboxes, and also that of the types in a request.
 */
const typeLabels = {
  c: 'Channels',
  d: 'Direct_Messages',
  p: 'Private_Groups',
  l: 'Livechat',
  discussions: 'Discussions',
}

/**
 * With nothing ticked, c, d and p are asked for; l and discussions are sent only when ticked. For
 * offset 50, the one type d and the filter "a b", the query ends in
 * offset=50&types[]=d&filter=a%20b. The encoding keeps an ampersand in the filter from starting
 * another parameter.
 */
const fetchRooms = async (offset: number, { filter, types }: { filter: string; types: string[] }) => {
  const query = [
    `count=${pageSize}&offset=${offset}`,
    ...(types.length > 0 ? types : ['c', 'd', 'p']).map((type) => `types[]=${type}`),
    ...(filter ? [`filter=${encodeURIComponent(filter)}`] : []),
  ].join('&')
  const { rooms, total } = await APIClient.v1.get(`rooms.adminRooms?${query}`)
  return { rows: rooms, total }
}

const editor: TabButton = {
  id: 'admin-room',
  i18nTitle: 'Room_Info',
  icon: 'info-circled',
  template: AdminRoomInfo.templateName,
  order: 1,
}

export const RoomsPage = template('adminRooms', {
  setup: () => {
    const filter = new ReactiveVar('')
    const types = new ReactiveVar<string[]>([])
    // Both values are read inside the function, so that a change to either gives the pager new
    // arguments.
    const rooms = pager(fetchRooms, () => ({ filter: filter.get(), types: types.get() }))
    const chosen = chosenRow(rooms)
    const { tabBar, show } = pagePanel('admin-rooms', [editor])

    // The record is brought up to date first, because the next step closes the panel if no room is
    // left. A late result for a room that is no longer chosen leaves the present choice alone, but
    // still reloads the list.
    const onSuccess = (rid: string, changes: Partial<RoomRecord> | 'deleted') => {
      // The reloaded first page need not hold the chosen room, so its record is kept current here.
      const room = chosen.get()
      // Only the changed fields are replaced: { topic: 'x' } keeps the name and the rest. A new
      // object is set instead of writing into the old one, which is also a row of the list.
      if (room?._id === rid) chosen.set(changes === 'deleted' ? undefined : { ...room, ...changes })
      if (!chosen.get()) tabBar.close()
      rooms.reload()
    }
    const panelData = () => ({ room: chosen.get(), onSuccess })

    // Added during setup, as its data is this page's own choice of room and its own onSuccess.
    ChannelSettings.addOption({
      id: 'make-default',
      group: ['admin-room'],
      template: ChannelSettingsDefault.templateName,
      data: panelData,
      // The row draws its field as editable without asking, so the permission is asked for here.
      validation: () => hasAllPermission('view-room-administration'),
    })

    return {
      filter,
      rooms,
      tabBar,
      panelData,
      isTicked: (type: string) => types.get().includes(type),
      // Builds a new list in the order of typeLabels, whatever the order of the clicks: with p
      // ticked, ticking c gives c, p. Unticking p then leaves c.
      tick: (type: string, ticked: boolean) =>
        types.set(Object.keys(typeLabels).filter((other) => (other === type ? ticked : types.get().includes(other)))),
      // The room is set before the panel is shown, so the panel opens with it.
      choose(room: RoomRecord) {
        chosen.set(room)
        show(editor)
      },
    }
  },
  // The panel and the marked row both read panelData, so they can't point to different rooms. The
  // count in the toolbar is that of the rows fetched so far, such as 50 after the first page of
  // 120 rooms.
  view: ({ filter, rooms, tabBar, panelData, isTicked, tick, choose }) => (
    <Page title={t('Rooms')} panel={<FlexTabBar tabBar={tabBar} data={panelData()} />}>
      <PagedTable
        label={t('Rooms')}
        pager={rooms}
        chosen={panelData().room?._id}
        onChoose={choose}
        empty={noResults(filter.get())}
        toolbar={
          <>
            <SearchField id="rooms-filter" autofocus onSearch={(text) => filter.set(text)} />
            <ResultCount count={rooms.rows.find().count()} />
            <div class="admin-room-types">
              <For each={Object.entries(typeLabels)}>
                {([type, label]) => (
                  <Checkbox
                    name="room-type"
                    label={t(label)}
                    value={isTicked(type)}
                    onChange={(on) => tick(type, on)}
                  />
                )}
              </For>
            </div>
          </>
        }
        columns={[
          { label: t('Name'), cell: (room) => <RoomName room={room} /> },
          {
            label: t('Type'),
            width: '24%',
            secondary: true,
            cell: (room) => t(roomTypes.getConfig(room.t)?.label ?? ''),
          },
          { label: t('Users'), width: '92px', cell: (room) => room.usersCount },
          { label: t('Msgs'), width: '72px', cell: (room) => room.msgs },
          {
            label: t('Default'),
            width: '14%',
            secondary: true,
            cell: (room) => (room.default ? t('True') : t('False')),
          },
        ]}
      />
    </Page>
  ),
})

const RoomName = (props: { room: RoomRecord }) => {
  // These are functions and not constants because Solid runs a component once: a value read up
  // here would not follow a replaced room.
  const isDirect = () => props.room.t === 'd'
  const picture = () =>
    isDirect()
      ? getAvatarURL({ username: `@${props.room.usernames?.[0]}` })
      : roomTypes.getConfig(props.room.t)?.getAvatarPath(props.room)
  return (
    <Titled picture={<Avatar url={picture()} />}>
      <Show when={roomTypes.getIcon(props.room)}>{(icon) => <Icon name={icon()} />}</Show>
      {isDirect() ? props.room.usernames?.join(' x ') : roomTypes.getRoomName(props.room.t, props.room)}
    </Titled>
  )
}
