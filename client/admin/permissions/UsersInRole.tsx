/*
 * Lists the users who hold a role and lets an administrator add or remove them. A role with the
 * scope 'Subscriptions' is held per room, so a room has to be chosen before any holders are shown.
 * `Holders` pages through the users from the server, and the same role and room id go with its
 * request, its additions and its removals.
 */
import { Show } from 'solid-js'
import type { RoleRecord, RoomRecord, UserRecord, UserRef } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { ReactiveVar } from '../../platform/reactivity'
import { oneAtATime, pager } from '../../platform/requests'
import { template } from '../../platform/templates'
import { call } from '../../shell/call'
import { PagedTable } from '../../shell/lists/PagedTable'
import { removeColumn } from '../../shell/lists/RemoveButton'
import { Avatar } from '../../shell/look/Avatar'
import { confirmAction } from '../../shell/overlays/confirmAction'
import { toast } from '../../shell/overlays/toasts'
import { RoomPicker } from '../../shell/widgets/RoomPicker'
import { UserPicker } from '../../shell/widgets/UserPicker'
import { Titled } from '../lists/listParts'
import { pageOf, pageSize } from '../lists/listRequests'

/** Who holds a role. Of a room role, who holds it in one chosen room. */
export const UsersInRole = (props: { role: RoleRecord }) => {
  // While this is undefined, a room role shows only the picker.
  const room = new ReactiveVar<RoomRecord | undefined>(undefined)
  return (
    <section class="users-in-role">
      <h2>{t('Users_in_role')}</h2>
      <Show when={props.role.scope === 'Subscriptions'} fallback={<Holders role={props.role._id} />}>
        <RoomPicker
          name="room"
          label={t('Choose_a_room')}
          placeholder={t('Enter_a_room_name')}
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
    // Read once, so this instance stays with its room. Choosing another room works because the
    // keyed `Show` above builds a new `Holders` for each room id.
    const { role, roomId } = data
    const picked = new ReactiveVar<UserRef[]>([])
    const users = pager(async (offset) => {
      // For a role that isn't tied to rooms, `roomId` is undefined.
      const query = { role, offset, count: pageSize, roomId }
      return pageOf((await APIClient.v1.get('roles.getUsersInRole', query)).users, offset)
    })

    const adding = oneAtATime(async () => {
      // The picker works with a list, but one user is added at a time: the first.
      const [user] = picked.get()
      // With nobody picked it ends here with a message, and no call is made.
      if (!user?.username) return void toast.error(t('Please_fill_a_username'))
      await call('authorization:addUserToRole', role, user.username, roomId)
      // Another user may have been picked during the call. Comparing the objects clears the field
      // only if it still shows the one just added.
      if (picked.get()[0] === user) picked.set([])
      // Fetches the rows anew, because the picked reference isn't a full user record and its place
      // in the server's order isn't known here.
      users.reload()
      toast.success(t('User_added'))
    })

    const remove = ({ _id, username = '' }: UserRecord) =>
      confirmAction({
        question: { text: t('The_user_s_will_be_removed_from_role_s', username, role), confirmButtonText: t('Yes') },
        // The row goes only after the server has agreed, so a refused removal leaves the table as
        // it was. One row can be taken out without loading the list again.
        run: () => call('authorization:removeUserFromRole', role, username, roomId).then(() => users.rows.remove(_id)),
        success: { title: t('Removed'), text: t('User_removed'), timer: 1000 },
      })

    return {
      users,
      picked,
      remove,
      // Keeps the picker from offering users who are in the table already. It knows the rows
      // loaded so far, not those on later pages. Users without a username are dropped: 'ann' and a
      // nameless one give ['ann'].
      listed: () =>
        users.rows
          .find()
          .fetch()
          .flatMap(({ username }) => username ?? []),
      isAdding: adding.running,
      add(event: Event) {
        // Otherwise the browser would submit the form itself and leave the page.
        event.preventDefault()
        // A failed call skips the clearing above, so the picked user stays for another try. The
        // empty `catch` keeps the failure from becoming an unhandled rejection.
        adding.run().catch(() => {})
      },
    }
  },
  view: ({ users, picked, remove, listed, isAdding, add }) => (
    <>
      <form class="pn-field-row" onSubmit={add}>
        <UserPicker
          name="username"
          label={t('Add_user')}
          placeholder={t('Enter_a_username')}
          exceptions={listed()}
          chosen={picked.get()}
          onChange={(chosen) => picked.set(chosen)}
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
          removeColumn((user) => user.username, remove),
        ]}
      />
    </>
  ),
})
