/*
 * Draws the two tables of the directory, both fed by the server method browseChannels. Each table
 * makes one pager through browse, which joins the filter and the sort from the props into the
 * query and asks for the rows page by page. PagedTable gets the pager and the same sort, so the
 * `sortBy` of a column is the very string that is sent to the server.
 */
import { roomTypes } from '../../foundation/chat/roomTypes'
import { passing, record, title } from '../../foundation/data/checks'
import type { RoomRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { getRoomAvatarURL } from '../../foundation/users/avatars'
import { hasPermission } from '../../foundation/users/permissions'
import { realtime } from '../../platform/realtime'
import { pager } from '../../platform/requests'
import type { Sort } from '../../shell/lists/createSort'
import { PagedTable } from '../../shell/lists/PagedTable'
import { timeAgo } from '../../shell/lists/timeAgo'
import { Avatar } from '../../shell/look/Avatar'
import { Icon } from '../../shell/look/Icon'
import type { BrowseRequest, DirectoryUser } from '../names'

export type Filter = Pick<BrowseRequest, 'text' | 'workspace'>

interface Props {
  filter: Filter
  sort: Sort<string>
}

/**
 * Serves both as the size of a page and as the divisor that turns an offset into a page, and the
 * two must agree. Offsets 0 and 50 give pages 0 and 1. If two rows of the first hundred were
 * repeats, the offset is 98, and rounding up gives page 2, where rounding down would fetch page 1
 * again.
 */
const limit = 50

/**
 * The second function reads the props when it is called, not when the pager is made, so a changed
 * filter or order gets into the query without a new pager.
 */
const browse = <Row extends RoomRecord | DirectoryUser>(type: BrowseRequest['type'], props: Props) =>
  pager(
    async (offset, query) => {
      // The server counts in pages. Rows that came twice leave the offset short of a whole page.
      const reply = await realtime.call('browseChannels', { ...query, type, limit, page: Math.ceil(offset / limit) })
      // Not every server gives ids.
      const rows = passing(record<Row>(), reply?.results ?? [])
      // A user without an id goes by the username and a room by its name, so that rows can still
      // be told apart. The avatar of such a room is then asked for with its name.
      return { rows: rows.map((row) => ({ ...row, _id: row._id ?? ('username' in row ? row.username : row.name) })) }
    },
    () => ({ ...props.filter, sortBy: props.sort.by(), sortDirection: props.sort.direction() }),
  )

/**
 * Without a search text there is nothing to name, and the table gets an empty string.
 */
const nothingFor = ({ text }: Filter) => (text ? `${t('No_results_found_for')} ${text}` : '')

export const ChannelTable = (props: Props) => {
  // Made once in the body of the component; within the JSX it could be made anew and lose the rows
  // already fetched.
  const rooms = browse<RoomRecord>('channels', props)
  return (
    <PagedTable
      label={t('Channels')}
      pager={rooms}
      sort={props.sort}
      empty={nothingFor(props.filter)}
      onChoose={({ name }) => roomTypes.openRouteLink('c', { name })}
      columns={[
        {
          label: t('Name'),
          sortBy: 'name',
          cell: (room) => (
            <div class="directory__name">
              <Avatar url={getRoomAvatarURL(room._id)} />
              <Icon name="hashtag" />
              <bdi class="pn-line">{room.name}</bdi>
            </div>
          ),
        },
        { label: t('Users'), sortBy: 'usersCount', width: '112px', cell: (room) => room.usersCount ?? 0 },
        settings.get('Store_Last_Message') && {
          label: t('Last_Message'),
          width: '152px',
          secondary: true,
          cell: (room) => timeAgo(room.lastMessage?.ts),
        },
        {
          label: t('Created_at'),
          sortBy: 'createdAt',
          width: '152px',
          secondary: true,
          cell: (room) => timeAgo(room.ts),
        },
        { label: t('Topic'), secondary: true, cell: (room) => <bdi title={room.topic}>{title(room.topic)}</bdi> },
      ]}
    />
  )
}

/**
 * The last column follows the chosen workspace: external users show the origin of their
 * federation, local ones the day they were created. The column of emails is there for those with
 * the permission, and is false otherwise.
 */
export const UserTable = (props: Props) => {
  const users = browse<DirectoryUser>('users', props)
  return (
    <PagedTable
      label={t('Users')}
      pager={users}
      sort={props.sort}
      empty={nothingFor(props.filter)}
      onChoose={({ username }) => roomTypes.openRouteLink('d', { name: username })}
      columns={[
        {
          label: t('Name'),
          sortBy: 'name',
          cell: (user) => (
            <div class="directory__name">
              <Avatar username={user.username} />
              <bdi class="pn-line">{title(user.name)}</bdi>
            </div>
          ),
        },
        { label: t('Username'), sortBy: 'username', cell: (user) => user.username },
        hasPermission('view-full-other-user-info') && {
          label: t('Email'),
          sortBy: 'email',
          secondary: true,
          // Shows the first address, and falls back to the username for a user who has none.
          cell: (user) => user.emails?.[0]?.address ?? user.username,
        },
        props.filter.workspace === 'external'
          ? { label: t('Domain'), sortBy: 'origin', secondary: true, cell: (user) => user.federation?.origin }
          : { label: t('Created_at'), sortBy: 'createdAt', secondary: true, cell: (user) => timeAgo(user.createdAt) },
      ]}
    />
  )
}
