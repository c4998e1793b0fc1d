/*
 * Fills the membersList slot with the call of the room on screen, the member list for group chats,
 * and a user card laid over both. The card appears for the user named in userDetail or, failing
 * that, for the partner of a direct room, and a running call hides it. What the viewer is offered
 * depends on questions put to the room's type.
 */
import { onCleanup, Show } from 'solid-js'
import { roomTypes } from '../foundation/chat/roomTypes'
import { ChatRoom, ChatSubscription } from '../foundation/data/collections'
import type { UserRef } from '../foundation/data/records'
import { t } from '../foundation/language/texts'
import { computed } from '../platform/reactivity'
import { fillSlot, Include } from '../platform/templates'
import { callEngineOf } from '../rooms/callEngine'
import { RoomManager } from '../rooms/RoomManager'
import { Icon } from '../shell/look/Icon'
import { Panel, PanelFooter } from '../shell/widgets/Panel'
import { UserInfo } from './card/UserInfo'
import { Members } from './Members'
import './members.css'
import { getActions, openActionMenu } from './userActions'

/** The people of a room: its call, its members, and over them the card of one. */
fillSlot('membersList', {
  setup: (data) => {
    const { rid, clearUserDetail } = data
    // Drops the selected user when the panel goes away, so the next opening does not begin on an
    // old card.
    onCleanup(() => clearUserDetail?.())
    // The fields set to 0 are left out of the record, so the room type questions in asks() must
    // not depend on them.
    const room = () => ChatRoom.findOne(rid, { fields: { lastMessage: 0, lm: 0, msgs: 0, _updatedAt: 0 } })
    const type = computed(() => roomTypes.getConfig(room()?.t ?? ''))
    // Answers false while the room record or its type is missing, so whatever depends on it stays
    // off until both are known.
    const asks = (question: 'canAddUser' | 'userDetailShowAll' | 'userDetailShowAdmin') => {
      const record = room()
      return Boolean(record && type()?.[question](record))
    }
    const isInCall = () => callEngineOf(rid)?.active.get()
    // Only a direct subscription, of type 'd', matches; in other rooms this is undefined and no
    // card opens by itself.
    const partner = () => ChatSubscription.findOne({ rid, t: 'd' }, { fields: { name: 1 } })?.name
    return {
      asks,
      isOnScreen: () => RoomManager.shownRoom() === rid,
      isGroupChat: () => type()?.isGroupChat() ?? false,
      shownUser: computed(() => !isInCall() && (data.userDetail ?? partner())),
      addUsers() {
        // Sets the label and icon of the tab before swapping its content for the inviteUsers
        // template.
        data.tabBar.setData({ label: 'Add_users', icon: 'user' })
        data.tabBar.setTemplate('inviteUsers')
      },
      openMenu(user: UserRef, button: HTMLElement, row: HTMLElement) {
        const rights = { directActions: asks('userDetailShowAll'), hideAdminControls: asks('userDetailShowAdmin') }
        openActionMenu(getActions({ user, rid, ...rights }), button, row)
      },
    }
  },
  // While a card is shown the list is inert, so it takes neither focus nor clicks although it
  // stays rendered. The back button is offered only in group chats, where there is a member list
  // to return to.
  view: (panel, data) => (
    <div class="pn-members">
      {/* The list stays under the card, so that it keeps its scroll position. */}
      <div class="pn-members__list" inert={Boolean(panel.shownUser())}>
        <Panel>
          <Show when={panel.isOnScreen()}>
            <Include name="videoCall" />
          </Show>
          <Show when={panel.isGroupChat()}>
            <Members rid={data.rid} group={data.groupDetail} onMenu={panel.openMenu} />
            <Show when={panel.asks('canAddUser')}>
              <PanelFooter>
                <button type="button" class="pn-button pn-button--primary" onClick={panel.addUsers}>
                  <Icon name="plus" />
                  {t('Add_users')}
                </button>
              </PanelFooter>
            </Show>
          </Show>
        </Panel>
      </div>
      <Show when={panel.shownUser()}>
        {(username) => (
          <div class="pn-members__card">
            <UserInfo
              tabBar={data.tabBar}
              rid={data.rid}
              username={username()}
              clear={data.clearUserDetail}
              showAll={panel.asks('userDetailShowAll')}
              hideAdminControls={panel.asks('userDetailShowAdmin')}
              showBackButton={panel.isGroupChat()}
            />
          </div>
        )}
      </Show>
    </div>
  ),
})
