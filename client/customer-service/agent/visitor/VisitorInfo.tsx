/*
 * Shows the visitor and the state of the chat, and swaps itself for the edit or forward form when
 * the agent asks for one. The room is loaded first; its visitor and department ids then drive two
 * further loads, and changes sent over the room stream replace the room's record in place. The
 * action variable decides whether a form or the cards are on the screen, and begin and cancel move
 * the keyboard focus along with it. The buttons follow from membership, permissions and who serves
 * the chat.
 */
import { Match, Show, Switch } from 'solid-js'
import { isSubscribed } from '../../../foundation/chat/roomTypes'
import { checkRoom } from '../../../foundation/data/checks'
import { followRecord } from '../../../foundation/data/followRecord'
import { t } from '../../../foundation/language/texts'
import { APIClient } from '../../../foundation/network/rest'
import { hasAtLeastOnePermission, hasPermission, hasRole, type Permission } from '../../../foundation/users/permissions'
import { accounts } from '../../../platform/accounts'
import { loaded } from '../../../platform/loaded'
import { afterFlush, computed, ReactiveVar } from '../../../platform/reactivity'
import { oneAtATime } from '../../../platform/requests'
import { template } from '../../../platform/templates'
import { RoomManager } from '../../../rooms/RoomManager'
import { LoadFailed } from '../../../shell/widgets/LoadFailed'
import { Loading } from '../../../shell/widgets/Loading'
import { Panel, PanelBody, PanelFooter } from '../../../shell/widgets/Panel'
import { fetchCustomFields } from '../../definitions'
import { routingConfig } from '../../routingConfig'
import { ConversationCard, VisitorCard } from './Cards'
import { closeChat, returnToQueue } from './chatActions'
import { fetchRoom, fetchVisitor } from './details'
import { VisitorEdit } from './VisitorEdit'
import { VisitorForward } from './VisitorForward'
import { VisitorNavigation } from './VisitorNavigation'
import './visitor.css'

const fetchDepartment = (id: string) => APIClient.v1.get(`livechat/department/${id}`, { includeAgents: false })

/** Who the visitor is and where their chat stands, with what the agent can do about it. */
const VisitorInfo = template('visitorInfo', {
  setup: ({ rid }: { rid: string }) => {
    const fields = loaded(fetchCustomFields)
    const routing = routingConfig()
    const room = loaded(() => fetchRoom(rid))
    // What arrives is checked before it replaces the record. If the check gives nothing, the room
    // shown so far stays.
    const changed = (sent: unknown) => {
      const record = checkRoom(sent)
      if (record) room.set(record)
    }
    followRecord(RoomManager.roomStream, rid, changed, room.reload)
    // The visitor's load reads this id and not the whole room, since the room's record is replaced
    // whenever a change arrives. The same goes for the department below.
    const visitorId = computed(() => room.value()?.v?._id)
    // Undefined until the room has come, so no request goes out without an id.
    const visitor = loaded(() => (visitorId() ? fetchVisitor(visitorId()!) : undefined))
    const departmentId = computed(() => room.value()?.departmentId)
    const department = loaded(() => (departmentId() ? fetchDepartment(departmentId()!) : undefined))
    const action = new ReactiveVar<'edit' | 'forward' | undefined>(undefined)
    // A form replaces the buttons, so the panel holds the focus until they are back.
    let frame: HTMLElement | null = null
    // The focus moves to the panel before the action is set, because setting it removes the button
    // that was just pressed and the focus would fall back to the page's body.
    const begin = (name: 'edit' | 'forward', { currentTarget }: { currentTarget: Element }) => {
      frame = currentTarget.closest<HTMLElement>('.contextual-bar')
      frame?.focus()
      action.set(name)
    }
    const cancel = () => {
      // Read before the action is cleared, as the name is part of the button's class: edit gives
      // .edit-livechat.
      const opener = `.${action.get()}-livechat`
      action.set(undefined)
      // The button exists again only after the view has been redrawn. It gets the focus just when
      // nothing else holds it, so an agent who has moved on to another field is not interrupted.
      afterFlush(() => document.activeElement === document.body && frame?.querySelector<HTMLElement>(opener)?.focus())
    }

    const isMemberOr = (permissions: Permission | Permission[]) =>
      isSubscribed(rid) || hasAtLeastOnePermission(permissions)
    // True for an open chat that the user serves, or that he oversees as livechat-manager. Before
    // the room has loaded, open is undefined and the answer is falsy. A signed-out user counts as
    // '', which does not equal the undefined id of a chat without an agent.
    const isInCharge = () => {
      const { open, servedBy } = room.value() ?? {}
      const userId = accounts.userId() ?? ''
      return open && (servedBy?._id === userId || hasRole(userId, 'livechat-manager'))
    }

    return {
      room,
      visitor,
      visitorId,
      fields: () => fields.value() ?? [],
      department: () => department.value()?.department?.name,
      action,
      begin,
      cancel,
      // One save writes to the visitor's record and to the room's, so both are fetched again. The
      // form is closed first, which brings the buttons back without waiting for either.
      edited() {
        cancel()
        visitor.reload()
        room.reload()
      },
      // Decides about the whole footer; the checks below then choose among its buttons.
      canSeeButtons: () => isMemberOr(['close-others-livechat-room', 'transfer-livechat-guest']),
      canEdit: () => isMemberOr('save-others-livechat-room-info'),
      canClose: () => isInCharge() && isMemberOr('close-others-livechat-room'),
      // Being a member is not enough here, unlike for closing: the permission itself is needed.
      canForward: () => isInCharge() && hasPermission('transfer-livechat-guest'),
      canReturn: () => isInCharge() && routing().returnQueue,
      closing: oneAtATime(() => closeChat(rid)),
      returning: oneAtATime(() => returnToQueue(rid)),
    }
  },
  // The first matching case wins. A form therefore stays while the room reloads or fails behind
  // it, and an error is shown only when there is no room to show.
  view: ({ room, visitor, action, ...info }, data) => (
    <Switch fallback={<Loading />}>
      <Match when={action.get() === 'edit'}>
        <VisitorEdit roomId={data.rid} visitorId={info.visitorId()} save={info.edited} cancel={info.cancel} />
      </Match>
      <Match when={action.get() === 'forward'}>
        <VisitorForward roomId={data.rid} visitor={visitor.value()} save={info.cancel} cancel={info.cancel} />
      </Match>
      <Match when={room.value()}>
        {(chat) => (
          <Panel class="visitor-info">
            <PanelBody>
              <Show when={visitor.value()}>
                {(person) => <VisitorCard visitor={person()} rid={data.rid} fields={info.fields()} />}
              </Show>
              <ConversationCard room={chat()} department={info.department()} fields={info.fields()} />
              <VisitorNavigation rid={data.rid} />
            </PanelBody>
            <Show when={info.canSeeButtons()}>
              <PanelFooter>
                <Show when={info.canEdit()}>
                  <button type="button" class="pn-button edit-livechat" onClick={(event) => info.begin('edit', event)}>
                    {t('Edit')}
                  </button>
                </Show>
                <Show when={info.canClose()}>
                  <button type="button" class="pn-button close-livechat" onClick={info.closing.run}>
                    {t('Close')}
                  </button>
                </Show>
                <Show when={info.canForward()}>
                  <button
                    type="button"
                    class="pn-button forward-livechat"
                    onClick={(event) => info.begin('forward', event)}
                  >
                    {t('Forward')}
                  </button>
                </Show>
                <Show when={info.canReturn()}>
                  <button type="button" class="pn-button return-inquiry" onClick={info.returning.run}>
                    {t('Return')}
                  </button>
                </Show>
              </PanelFooter>
            </Show>
          </Panel>
        )}
      </Match>
      <Match when={room.error()}>
        <LoadFailed error={room.error()} onRetry={room.reload} />
      </Match>
    </Switch>
  ),
})

declare module '../../../platform/templates' {
  interface Templates {
    visitorInfo: typeof VisitorInfo
  }
}
