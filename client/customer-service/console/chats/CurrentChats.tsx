import { Show } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { hasPermission } from '../../../foundation/users/permissions'
import { loaded } from '../../../platform/loaded'
import { ReactiveVar } from '../../../platform/reactivity'
import { realtime } from '../../../platform/realtime'
import { pager } from '../../../platform/requests'
import { router } from '../../../platform/router'
import { template } from '../../../platform/templates'
import { call } from '../../../shell/call'
import { handleError } from '../../../shell/errors'
import { PagedTable } from '../../../shell/lists/PagedTable'
import { removeColumn } from '../../../shell/lists/RemoveButton'
import { Icon } from '../../../shell/look/Icon'
import { confirm } from '../../../shell/overlays/confirm'
import { type MenuItem, popover } from '../../../shell/overlays/popover'
import { toast } from '../../../shell/overlays/toasts'
import { Page } from '../../../shell/pages/Page'
import { confirmRemoval } from '../../confirmRemoval'
import { fetchDepartments } from '../../departments'
import { exactTime } from '../../exactTime'
import { fetchRows } from '../../fetchPage'
import { managesAll } from '../../managesAll'
import type { LivechatRoom } from '../../records'
import type { Screen } from '../screen'
import { ChatFilterForm } from './ChatFilterForm'
import { buildRoomsQuery, type ChatFilter, noFilter } from './roomsQuery'

export type Chat = LivechatRoom & { department?: { name: string } }

const loadRooms = (offset: number, filter: ChatFilter) => fetchRows(buildRoomsQuery(filter, offset), 'rooms')

const mayRemove = () => hasPermission('remove-closed-livechat-rooms')

export const CurrentChats = template('livechatCurrentChats', {
  setup: (_: Screen) => {
    const filter = new ReactiveVar(noFilter)
    const rooms = pager(loadRooms, () => filter.get())
    const departments = loaded(() => fetchDepartments({ sort: { name: 1 } }))

    const removeAllClosed = async () => {
      const listed = managesAll() ? undefined : departments.value()!
      const text = listed
        ? t('Closed_chats_of_s_are_deleted', listed.map(({ name }) => name).join(', '))
        : t('All_closed_chats_are_deleted')
      const scope = listed?.map(({ _id }) => _id)
      if (!(await confirm({ text })) || !(await realtime.call('livechat:removeAllClosedRooms', scope))) return
      rooms.reload()
      toast.success(t('All_closed_chats_have_been_removed'))
    }

    return {
      rooms,
      departments: () => departments.value() ?? [],
      search: (submitted: ChatFilter) => filter.set(submitted),
      // For others the removal names the departments, so they must be known first.
      mayRemoveAll: () => mayRemove() && (managesAll() || departments.value()?.length),
      openMenu({ currentTarget }: { currentTarget: HTMLElement }) {
        const action = () => removeAllClosed().catch(handleError)
        const items: MenuItem[] = [{ icon: 'trash', name: t('Delete_all_closed_chats'), modifier: 'alert', action }]
        popover.open({ currentTarget, offsetVertical: currentTarget.clientHeight, columns: [{ groups: [{ items }] }] })
      },
      remove: ({ _id, fname }: Chat) =>
        confirmRemoval(
          fname,
          () => call('livechat:removeRoom', _id).then(rooms.reload),
          t('Room_has_been_deleted'),
          t('Deleted'),
        ),
    }
  },
  view: (page, data) => (
    <Page title={data.title}>
      <PagedTable
        label={data.title}
        pager={page.rooms}
        moreText={t('Load_more')}
        onChoose={({ _id }) => router.go('live', { id: _id })}
        toolbar={
          <ChatFilterForm departments={page.departments()} onSubmit={page.search}>
            <Show when={page.mayRemoveAll()}>
              <button
                type="button"
                class="pn-button"
                aria-haspopup="menu"
                aria-label={t('More')}
                title={t('More')}
                onClick={page.openMenu}
              >
                <Icon name="menu" />
              </button>
            </Show>
          </ChatFilterForm>
        }
        columns={[
          { label: t('Name'), cell: (room) => <span class="pn-table-title pn-line">{room.fname}</span> },
          { label: t('Department'), width: '12%', secondary: true, cell: (room) => room.department?.name },
          { label: t('Served_By'), width: '88px', cell: (room) => room.servedBy?.username },
          { label: t('Started_At'), width: '20%', secondary: true, cell: (room) => exactTime(room.ts) },
          { label: t('Last_Message_At'), width: '20%', secondary: true, cell: (room) => exactTime(room.lm) },
          { label: t('Status'), width: '78px', cell: (room) => (room.open ? t('Opened') : t('Closed')) },
          mayRemove() &&
            removeColumn(
              (room) => room.fname,
              page.remove,
              (room) => !room.open,
            ),
        ]}
      />
    </Page>
  ),
})
