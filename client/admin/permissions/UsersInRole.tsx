import { Show } from 'solid-js'
import type { RoleRecord, RoomRecord, UserRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { ReactiveVar } from '../../platform/reactivity'
import { oneAtATime, pager } from '../../platform/requests'
import { template } from '../../platform/templates'
import { call } from '../../shell/call'
import { PagedTable } from '../../shell/lists/PagedTable'
import { Avatar } from '../../shell/look/Avatar'
import { Icon } from '../../shell/look/Icon'
import { confirmAction } from '../../shell/overlays/confirmAction'
import { toast } from '../../shell/overlays/toasts'
import { AutoComplete } from '../../shell/widgets/AutoComplete'
import { Titled } from '../lists/listParts'
import { pageOf, pageSize } from '../lists/listRequests'

/** Who holds a role. Of a room role, who holds it in one chosen room. */
export const UsersInRole = (props: { role: RoleRecord }) => {
  const room = new ReactiveVar<RoomRecord | undefined>(undefined)
  return (
    <section class="users-in-role">
      <h2>{t('Users_in_role')}</h2>
      <Show when={props.role.scope === 'Subscriptions'} fallback={<Holders role={props.role._id} />}>
        <AutoComplete
          name="room"
          label={t('Choose_a_room')}
          placeholder={t('Enter_a_room_name')}
          endpoint="rooms.autocomplete.channelAndPrivate"
          field="name"
          selector={(name) => ({ name })}
          template_item="roomSearch"
          noMatchTemplate="roomSearchEmpty"
          chosen={room.get() ? [room.get()] : []}
          onSelect={(chosen) => room.set(chosen)}
          onRemove={() => room.set(undefined)}
        />
        <Show when={room.get()?._id} keyed>
          {(roomId) => <Holders role={props.role._id} roomId={roomId} />}
        </Show>
      </Show>
    </section>
  )
}

const Holders = template('roleHolders', {
  setup: (data: { role: string; roomId?: string }) => {
    const { role, roomId } = data
    const candidate = new ReactiveVar<UserRecord | undefined>(undefined)
    const users = pager(async (offset) => {
      const query = { role, offset, count: pageSize, roomId }
      return pageOf((await APIClient.v1.get<{ users: UserRecord[] }>('roles.getUsersInRole', query)).users, offset)
    })

    const adding = oneAtATime(async () => {
      const user = candidate.get()
      if (!user?.username) return void toast.error(t('Please_fill_a_username'))
      await call('authorization:addUserToRole', role, user.username, roomId)
      if (candidate.get() === user) candidate.set(undefined)
      users.reload()
      toast.success(t('User_added'))
    })

    const remove = ({ _id, username = '' }: UserRecord) =>
      confirmAction({
        question: { text: t('The_user_s_will_be_removed_from_role_s', username, role), confirmButtonText: t('Yes') },
        run: () => call('authorization:removeUserFromRole', role, username, roomId).then(() => users.rows.remove(_id)),
        success: { title: t('Removed'), text: t('User_removed'), timer: 1000 },
      })

    return {
      users,
      candidate,
      remove,
      listed: () =>
        users.rows
          .find()
          .fetch()
          .flatMap(({ username }) => username ?? []),
      isAdding: adding.running,
      add(event: Event) {
        event.preventDefault()
        adding.run().catch(() => {})
      },
    }
  },
  view: ({ users, candidate, remove, listed, isAdding, add }) => (
    <>
      <form class="pn-field-row" onSubmit={add}>
        <AutoComplete
          name="username"
          label={t('Add_user')}
          placeholder={t('Enter_a_username')}
          endpoint="users.autocomplete"
          field="username"
          exceptions={listed()}
          template_item="userSearch"
          noMatchTemplate="userSearchEmpty"
          chosen={candidate.get() ? [candidate.get()] : []}
          onSelect={(user) => candidate.set(user)}
          onRemove={() => candidate.set(undefined)}
        />
        <button type="submit" class="pn-button pn-button--primary" aria-disabled={isAdding()}>
          {t('Add')}
        </button>
      </form>
      <PagedTable
        label={t('Users_in_role')}
        pager={users}
        empty={t('There_are_no_users_in_this_role')}
        columns={[
          {
            label: t('Name'),
            cell: (user) => <Titled picture={<Avatar username={user.username} />}>{user.name}</Titled>,
          },
          { label: t('Username'), width: '25%', cell: (user) => user.username },
          { label: t('Email'), secondary: true, cell: (user) => user.emails?.[0]?.address },
          {
            label: t('Remove'),
            width: '72px',
            cell: (user) => (
              <button
                type="button"
                class="pn-tool pn-tool--small remove-user"
                aria-label={`${t('Remove')} ${user.username}`}
                onClick={() => remove(user)}
              >
                <Icon name="trash" />
              </button>
            ),
          },
        ]}
      />
    </>
  ),
})
