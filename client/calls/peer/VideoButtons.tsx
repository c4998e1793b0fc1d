/*
 * Turns the choices that `callChoices` offers for the open room into a row of buttons, and shows
 * nothing once the user is in that room's call. The list is computed again when the open room, its
 * engine or the engine's `active` changes; a click only runs the action that the choice brings
 * along.
 */
import { Index, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { session } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import { callChoices } from '../../rooms/callChoices'
import { Icon } from '../../shell/look/Icon'
import { WebRTC } from './WebRTC'

/** Buttons that start or join the open room's call, for whoever includes them by name. */
export const VideoButtons = template('videoButtons', {
  setup: () => ({
    choices() {
      const engine = WebRTC.getInstanceByRoomId(session.get('openedRoom'))
      // There is no engine without a login or in a room that allows no calls.
      return engine && !engine.active.get() ? callChoices(engine) : []
    },
  }),
  view: ({ choices }) => (
    <Show when={choices().length > 0}>
      <div class="pn-button-group">
        <Index each={choices()}>
          {(choice) => (
            <button type="button" class="pn-button" onClick={() => choice().action()}>
              <Icon name={choice().video ? 'videocam' : 'phone'} />
              {t(choice().label)}
            </button>
          )}
        </Index>
      </div>
    </Show>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    videoButtons: typeof VideoButtons
  }
}
