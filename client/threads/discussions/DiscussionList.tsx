import { Show } from 'solid-js'
import type { RoomTypeConfig } from '../../foundation/chat/roomTypes'
import { settings } from '../../foundation/settings'
import { session } from '../../platform/reactivity'
import { Include, template } from '../../platform/templates'
import { sectionOrder, sidebarPreference } from '../../sidebar/sectionQuery'

/** Unlike the other sections, this one also keeps the rooms that are restricted to no organisation. */
const listed = () => {
  const organisation = session.get('vylo.currentOrganization')
  const allowed = organisation && {
    $or: [{ cvpAllowedOrganizations: { $exists: false } }, { 'cvpAllowedOrganizations.id': organisation.id }],
  }
  return { open: true, prid: { $exists: true }, ...allowed }
}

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
  condition: () => sidebarPreference('sidebarShowDiscussion', false),
}
