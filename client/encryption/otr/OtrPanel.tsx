/*
 * Draws the side panel in which a user starts, refreshes and ends an off-the-record talk in the
 * given room. The setup hands the view functions rather than values, so each read asks OTR and the
 * user records anew and the panel follows the handshake from idle through establishing to
 * established. The Switch shows its first match, so a disabled feature or an offline user hides
 * the start and refresh buttons, while the end button stands outside it and depends on the session
 * alone.
 */
import { Match, Show, Switch } from 'solid-js'
import { ownUser, Users } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { template } from '../../platform/templates'
import type { RoomPanelData } from '../../rooms/roomPanel'
import { Icon } from '../../shell/look/Icon'
import { Panel, PanelBody } from '../../shell/widgets/Panel'
import { OTR } from './OTR'
import './otrPanel.css'

const OtrPanel = template('otrFlexTab', {
  setup: (data: RoomPanelData) => {
    const room = () => OTR.getInstanceByRoomId(data.rid)
    return {
      room,
      state: () => room()?.state(),
      // A peer without a loaded record or a status counts as offline. The user's own missing
      // status does not: it leaves the decision to the peer's.
      userIsOnline: () =>
        ownUser()?.status !== 'offline' && (Users.findOne(room()?.peerId)?.status ?? 'offline') !== 'offline',
    }
  },
  view: ({ room, state, userIsOnline }) => (
    <Panel>
      <PanelBody class="otr-panel">
        <span class="otr-panel__sign" data-state={state()}>
          <Icon name="key" />
        </span>
        <h3>{t('Off_the_record_conversation')}</h3>
        <Switch>
          <Match when={!OTR.isEnabled()}>
            <p>{t('Off_the_record_conversation_is_not_available_for_your_browser_or_device')}</p>
          </Match>
          <Match when={!userIsOnline()}>
            <p>{t('OTR_is_only_available_when_both_users_are_online')}</p>
          </Match>
          <Match when={state() === 'establishing'}>
            <p role="status">{t('Please_wait_while_OTR_is_being_established')}</p>
          </Match>
          <Match when={state() === 'established'}>
            <button type="button" class="pn-button refresh" onClick={() => room()?.handshake(true)}>
              {t('Refresh_keys')}
            </button>
          </Match>
          <Match when={!state()}>
            <button type="button" class="pn-button pn-button--primary" onClick={() => room()?.handshake()}>
              {t('Start_OTR')}
            </button>
          </Match>
        </Switch>
        {/* Also when the other has gone, or there would be no way out but a reload. */}
        <Show when={state() === 'established'}>
          <button type="button" class="pn-button end" onClick={() => room()?.end()}>
            {t('End_OTR')}
          </button>
        </Show>
      </PanelBody>
    </Panel>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    otrFlexTab: typeof OtrPanel
  }
}
