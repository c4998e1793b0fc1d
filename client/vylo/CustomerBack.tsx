/*
 * Fills the place for a back button that leads from the rooms to the customer page and shows the
 * unread count. Leaving closes all rooms, so a click first asks for consent if something in them
 * is still running.
 */
import { Show } from 'solid-js'
import { t } from '../foundation/language/texts'
import { session } from '../platform/reactivity'
import { router } from '../platform/router'
import { fillSlot } from '../platform/templates'
import { endingWithPage } from '../platform/upgrades'
import { RoomManager } from '../rooms/RoomManager'
import { Icon } from '../shell/look/Icon'
import { confirm } from '../shell/overlays/confirm'
import './customerRoom.css'

/** What goes on in a room, such as a recording, ends with the rooms. */
const mayLeave = () => {
  // Looks at all opened rooms, not just the visible one. A use that has been aborted no longer
  // holds the user back.
  const isInUse = RoomManager.openedRooms().some(({ uses }) => uses.some(({ aborted }) => !aborted))
  return !isInUse || confirm({ text: endingWithPage().join(' '), html: true })
}

const goBack = async () => {
  // If the user declines, nothing has been touched yet and the room stays as it was.
  if (!(await mayLeave())) return
  session.delete('openedRoom')
  RoomManager.closeAllRooms()
  router.go('customer')
}

/** Leads from a room back to the customer application. */
fillSlot('customerBackButton', {
  view: () => (
    <button
      type="button"
      class="burger burger--always back"
      aria-label={[t('Back'), session.get('unread')].filter(Boolean).join(' ')}
      onClick={goBack}
    >
      <Icon name="back" />
      <Show when={session.get('unread')}>
        {(unread) => (
          <span class="unread-burger-alert customer-unread-message-alert" translate="no">
            {unread()}
          </span>
        )}
      </Show>
    </button>
  ),
})
