/*
 * Switches a room's help desk tab between three states: a loading sign while the connection is
 * unknown, the connection form without one, and the ticket form with the ticket list when there is
 * one. The children move the state on: a saved connection leads to the tickets, and one found
 * invalid leads back to the form.
 */
import { Match, Switch } from 'solid-js'
import { loaded } from '../../platform/loaded'
import { ReactiveVar } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import type { RoomPanelData } from '../../rooms/roomPanel'
import { Loading } from '../../shell/widgets/Loading'
import { Panel, PanelBody } from '../../shell/widgets/Panel'
import { ConnectionForm } from './ConnectionForm'
import { fetchConnection } from './connection'
import './helpdesk.css'
import { NewTicket } from './NewTicket'
import { fetchTickets, Tickets } from './Tickets'

const HelpdeskPanel = template('vyloZendeskFlexTab', {
  setup: (data: RoomPanelData) => {
    /** Undefined until the server has answered. */
    const configured = new ReactiveVar<boolean | undefined>(undefined)
    fetchConnection(data.rid).then(
      (connection) => configured.set(connection !== undefined),
      () => configured.set(false),
    )
    // Reads the reactive state, so tickets are fetched only once a connection is known, and also
    // after the form has saved one.
    const list = loaded(() => (configured.get() ? fetchTickets(data.rid) : undefined))
    return {
      list,
      configured: () => configured.get(),
      onConfigSaved: () => configured.set(true),
      onConfigInvalid: () => configured.set(false),
    }
  },
  // The second case compares with false, because undefined has to fall through to the loading
  // sign.
  view: ({ list, configured, onConfigSaved, onConfigInvalid }, data) => (
    <Switch fallback={<Loading />}>
      <Match when={configured()}>
        <Panel>
          <PanelBody class="helpdesk">
            <NewTicket roomId={data.rid} onCreated={list.reload} onConfigInvalid={onConfigInvalid} />
            <Tickets list={list} onConfigInvalid={onConfigInvalid} />
          </PanelBody>
        </Panel>
      </Match>
      <Match when={configured() === false}>
        <ConnectionForm roomId={data.rid} onConfigSaved={onConfigSaved} />
      </Match>
    </Switch>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    vyloZendeskFlexTab: typeof HelpdeskPanel
  }
}
