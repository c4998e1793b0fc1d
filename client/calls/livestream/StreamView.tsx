/*
 * Plays a room's stream in the popout with the video service's player. `watchStream` opens the
 * popout with the stream as its data, and the view then loads the player script, creates the
 * player and hands it to the popout context. State changes of the player flow back through
 * `playing`.
 */
import { onCleanup } from 'solid-js'
import { latest } from '../../platform/requests'
import { template, whenDrawn } from '../../platform/templates'
import { handleError } from '../../shell/errors'
import { popout } from '../../shell/popout/popout'
import { agreesToReplaceWindow } from '../runningCall'
import type { StreamingOptions } from '../streamingOptions'
import './livestream.css'
import { createPlayer, loadPlayerApi } from './playerApi'

const StreamView = template('liveStreamView', {
  setup: (data: { streamingOptions: StreamingOptions }) => {
    const state = popout.context!
    const script = latest(loadPlayerApi)
    let player: ReturnType<typeof createPlayer> | undefined
    const play = async () => {
      const api = await script.run()
      player = createPlayer(api, 'ytplayer', data.streamingOptions.id ?? '', (playing) => state.playing.set(playing))
      state.liveStreamPlayer = player
    }
    // The player takes the place of the element with the id 'ytplayer', so that element has to be
    // in the page first.
    whenDrawn(() => play().catch(handleError))
    // Both checks are needed: there is no player until the script has loaded, and no `destroy`
    // until the player's frame has.
    onCleanup(() => player?.destroy?.())
    return {}
  },
  view: () => (
    <div class="streaming-popup">
      <div id="ytplayer" />
    </div>
  ),
})

/** Plays a stream in the floating window. */
export const watchStream = async (streamingOptions: StreamingOptions) => {
  // The question comes first, so a refusal leaves the present window as it is.
  if (!(await agreesToReplaceWindow())) return
  const { url: streamingSource, isAudioOnly } = streamingOptions
  popout.open({
    content: StreamView.templateName,
    data: { streamingSource, isAudioOnly, showVideoControls: true, streamingOptions },
  })
}
