/*
 * Collects users in a field and adds them to the room in one server call. The chosen variable
 * feeds the field and the button, which is off while nobody is chosen or a call is running. On
 * success the users who were sent leave the selection; on failure it stays as it was and the error
 * goes to handleError.
 */
import type { UserRef } from '../foundation/data/records'
import { t } from '../foundation/language/texts'
import { ReactiveVar } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { oneAtATime } from '../platform/requests'
import { template } from '../platform/templates'
import type { RoomPanelData } from '../rooms/roomPanel'
import { handleError } from '../shell/errors'
import { refuseUnreadable } from '../shell/forms/Form'
import { Icon } from '../shell/look/Icon'
import { toast } from '../shell/overlays/toasts'
import { InviteeField } from '../shell/widgets/InviteeField'
import { Panel, PanelBody, PanelFooter } from '../shell/widgets/Panel'

/** Adds several users to the room at once. */
const InviteUsers = template('inviteUsers', {
  setup: (data: RoomPanelData, instance) => {
    const chosen = new ReactiveVar<UserRef[]>([])
    const adding = oneAtATime(async () => {
      // Remembers who was sent, because the selection can change while the call is under way.
      const sent = chosen.get()
      await realtime.call('addUsersToRoom', { rid: data.rid, users: sent.map(({ username }) => username!) })
      toast.success(t('Users_added'))
      // Removes only those sent: if a and b were sent and c was chosen meanwhile, c remains. The
      // comparison is by object identity, not by username.
      chosen.set(chosen.get().filter((user) => !sent.includes(user)))
    })
    return {
      chosen: () => chosen.get(),
      choose: (users: UserRef[]) => chosen.set(users),
      isOff: () => chosen.get().length === 0 || adding.running(),
      add() {
        // A truthy answer from refuseUnreadable() stops here, before anything is sent.
        if (!refuseUnreadable(instance.element!)) adding.run().catch(handleError)
      },
    }
  },
  view: (panel) => (
    <Panel>
      <PanelBody>
        <InviteeField chosen={panel.chosen()} onChange={panel.choose} />
      </PanelBody>
      <PanelFooter>
        <button type="button" class="pn-button js-close">
          {t('Cancel')}
        </button>
        <button type="button" class="pn-button pn-button--primary" disabled={panel.isOff()} onClick={panel.add}>
          <Icon name="plus" />
          {t('Add')}
        </button>
      </PanelFooter>
    </Panel>
  ),
})

declare module '../platform/templates' {
  interface Templates {
    inviteUsers: typeof InviteUsers
  }
}
