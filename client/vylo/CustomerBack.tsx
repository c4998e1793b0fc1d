import { Show } from 'solid-js'
import { t } from '../foundation/language/texts'
import { session } from '../platform/reactivity'
import { router } from '../platform/router'
import { fillSlot } from '../platform/templates'
import { RoomManager } from '../rooms/RoomManager'
import { Icon } from '../shell/look/Icon'
import './customerRoom.css'

const goBack = () => {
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
