/*
 * Shows a room's livestream in a side panel: a message if there is no address, a play button while
 * no popout is open, and otherwise a button that closes the popout or switches it to this room.
 * Users who may edit the room also see the address, which turns into a form when clicked. What is
 * shown is worked out from the room's streaming options and the popout context on each read, and
 * `editing` is the only state the panel keeps itself.
 */
import { Match, Show, Switch } from 'solid-js'
import { paragraph } from '../../foundation/data/checks'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { hasPermission } from '../../foundation/users/permissions'
import { safeAddress } from '../../platform/markup'
import { ReactiveVar } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import type { RoomPanelData } from '../../rooms/roomPanel'
import { Icon } from '../../shell/look/Icon'
import { popout } from '../../shell/popout/popout'
import { Panel, PanelBody } from '../../shell/widgets/Panel'
import { streamingOptionsOf } from '../streamingOptions'
import { BroadcastButton } from './BroadcastButton'
import './livestream.css'
import { SourceForm } from './SourceForm'
import { watchStream } from './StreamView'

const LivestreamPanel = template('liveStreamTab', {
  setup: (data: RoomPanelData) => {
    const editing = new ReactiveVar(false)
    const stream = () => streamingOptionsOf(data.rid)
    // Compares addresses, not rooms: two rooms with the same address both count as playing. The
    // answer matters only where the view has an address and an open popout.
    const isPlaying = () => popout.context?.config.data?.streamingSource === stream().url
    return {
      stream,
      isPlaying,
      mayEdit: () => hasPermission('edit-room', data.rid),
      // Without an address the form shows whatever `editing` holds. Clearing a stream therefore
      // leaves the form open, even though `onDone` sets `editing` to false.
      editing: () => editing.get() || !stream().url,
      setEditing: (on: boolean) => editing.set(on),
      play: () => watchStream(stream()),
      // Switching goes through `watchStream`, which asks before it replaces a running window.
      // Closing goes straight to the popout.
      closeOrSwitch: () => (isPlaying() ? popout.close() : watchStream(stream())),
    }
  },
  // `Switch` takes the first match, so a missing address wins over an open popout, and the buttons
  // below can count on an address.
  view: (tab, data) => (
    <Panel>
      <PanelBody class="livestream-panel">
        <div class="livestream-screen">
          <Switch>
            <Match when={!tab.stream().url}>
              <p dir="auto">{paragraph(tab.stream().message) || t('Livestream_not_found')}</p>
            </Match>
            <Match when={popout.context}>
              <button type="button" class="pn-button pn-button--primary" onClick={tab.closeOrSwitch}>
                {t(tab.isPlaying() ? 'Livestream_close' : 'Livestream_switch_to_room')}
              </button>
            </Match>
            <Match when={!popout.context}>
              <Show when={safeAddress(tab.stream().thumbnail)}>{(address) => <img src={address()} alt="" />}</Show>
              <button type="button" class="livestream-play" aria-label={t('Livestream_play')} onClick={tab.play}>
                <Icon name="play-solid" />
              </button>
            </Match>
          </Switch>
        </div>
        <Show when={tab.mayEdit()}>
          <Show
            when={tab.editing()}
            fallback={
              <button
                type="button"
                class="livestream-source"
                title={t('Livestream_change_source')}
                onClick={() => tab.setEditing(true)}
              >
                <Icon name="permalink" />
                <span class="pn-line">{tab.stream().url}</span>
              </button>
            }
          >
            <Show when={settings.get('Broadcasting_enabled')}>
              <BroadcastButton rid={data.rid} />
            </Show>
            <SourceForm rid={data.rid} onDone={() => tab.setEditing(false)} />
          </Show>
        </Show>
      </PanelBody>
    </Panel>
  ),
})

/**
 * Merges the template into the shared map of names, which ties 'liveStreamTab' to its type. It has
 * no effect at run time.
 */
declare module '../../platform/templates' {
  interface Templates {
    liveStreamTab: typeof LivestreamPanel
  }
}
