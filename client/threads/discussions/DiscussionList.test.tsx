/*
 * Draws the sidebar and reads the names in its discussion section, for one set of rooms under
 * different preferences and organisations. The settings, the user, the organisation and the
 * subscriptions are written before each drawing, so the cases don't depend on each other.
 */
import { expect, test } from 'vitest'
import { draw } from '../../../testing/draw'
import { setSettings, signInAs } from '../../../testing/given'
import { registerRoomTypes } from '../../foundation/chat/builtInRoomTypes'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { ChatSubscription, Users } from '../../foundation/data/collections'
import { flush, session } from '../../platform/reactivity'
import { extend, Include } from '../../platform/templates'
import '../../shell/look/look.css'
import '../../sidebar/Sidebar'
import { DiscussionRoomType } from './DiscussionList'

registerRoomTypes()
roomTypes.add(DiscussionRoomType)
signInAs('ann')
extend('sidebarHeader', { view: () => null })

/**
 * Sort name and shown name differ, so the expected order tells which of them sorts: a, b, c, cc
 * comes out as ours, free, theirs, public. "hidden" is not open and "parent" has no prid, so no
 * case lists them.
 */
const rooms = [
  { lowerCaseName: 'b', fname: 'free', prid: 'parent' },
  { lowerCaseName: 'a', fname: 'ours', prid: 'parent', cvpAllowedOrganizations: [{ id: 7 }] },
  { lowerCaseName: 'c', fname: 'theirs', prid: 'parent', cvpAllowedOrganizations: [{ id: 8 }] },
  { lowerCaseName: 'cc', fname: 'public', t: 'c', prid: 'parent', cvpAllowedOrganizations: [{ id: 8 }] },
  { lowerCaseName: 'd', fname: 'hidden', prid: 'parent', open: false },
  { lowerCaseName: 'e', fname: 'parent' },
]

// By activity the latest lm comes first, and lm is the position in the list above: public 3,
// theirs 2, ours 1, free 0. In organisation 7 "theirs" drops out because it allows only 8.
// "public" allows only 8 as well, but stays because its type is "c".
test.each<[{ sidebarSortby?: string; sidebarShowDiscussion?: boolean }, number | undefined, string]>([
  [{}, undefined, 'ours free theirs public'],
  [{ sidebarSortby: 'alphabetical-descending' }, undefined, 'public theirs free ours'],
  [{ sidebarSortby: 'activity' }, undefined, 'public theirs ours free'],
  [{}, 7, 'ours free public'],
  [{ sidebarShowDiscussion: false }, undefined, ''],
])('with %j in organisation %s the section lists "%s"', async (chosen, id, expected) => {
  setSettings({ Discussion_enabled: true })
  const preferences = { sidebarShowDiscussion: true, ...chosen }
  Users.replaceAll([{ _id: 'ann', username: 'ann', settings: { preferences } }])
  session.set('vylo.currentOrganization', id ? { id } : undefined)
  ChatSubscription.replaceAll(
    rooms.map((room, index) => {
      const name = room.lowerCaseName
      // The room's own fields come last, so an entry can replace the type or be closed.
      return { _id: name, rid: name, name, t: 'p', u: { _id: 'ann' }, open: true, lm: new Date(index), ...room }
    }),
  )
  draw(() => <Include name="sideNav" />)
  flush()
  const names = () => [...document.querySelectorAll('.type-t .sidebar-item__ellipsis')].map((name) => name.textContent)
  await expect.poll(() => names().join(' ')).toBe(expected)
})
