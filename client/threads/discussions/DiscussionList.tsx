/*
 * Gives the sidebar a section for the open rooms that have a parent. The room type names the
 * template, and the template passes a selector and a sort order to the shared room list.
 */
import { Show } from 'solid-js'
import type { RoomTypeConfig } from '../../foundation/chat/roomTypes'
import { settings } from '../../foundation/settings'
import { prefers } from '../../foundation/users/preferences'
import type { Selector } from '../../platform/store/selector'
import { Include, template } from '../../platform/templates'
import { inOrganisation, sectionOrder } from '../../sidebar/sectionQuery'

const listed = (): Selector => ({ open: true, prid: { $exists: true }, ...inOrganisation() })

const DiscussionList = template('DiscussionList', {
  view: () => (
    <Show when={settings.get('Discussion_enabled')}>
      <Include
        name="roomList"
        data={{ identifier: 't', label: 'Discussions', selector: listed(), sort: sectionOrder('lowerCaseName') }}
      />
    </Show>
  ),
})

/** Only a section of the sidebar: no room has this type. */
export const DiscussionRoomType: RoomTypeConfig = {
  identifier: 't',
  order: 25,
  label: 'Discussion',
  customTemplate: DiscussionList.templateName,
  // Asks only for the user's preference. The setting is checked in the template, so both must be
  // on for rooms to show.
  condition: () => prefers('sidebarShowDiscussion'),
}
