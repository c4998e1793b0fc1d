/*
 * Sends the user's camera to a media server and leads the broadcast through its states: `prepare`
 * brings it to 'testing' and reports it ready, `goLive` puts it on air, and `stopStreaming` ends
 * it. The popout context carries the status and receives the start and stop functions as its
 * `broadcaster`. One AbortController spans the whole life of the view, so a single abort ends the
 * camera, the polling and the pagehide listener.
 */
import { onCleanup } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { realtime } from '../../platform/realtime'
import { template, whenDrawn } from '../../platform/templates'
import { holdPage } from '../../platform/upgrades'
import { handleError } from '../../shell/errors'
import { toast } from '../../shell/overlays/toasts'
import { popout } from '../../shell/popout/popout'
import { streamingOptionsOf } from '../streamingOptions'
import './livestream.css'
import type { BroadcastRecord } from './names'
import { saveStreamingOptions } from './saveStream'
import { sendCamera } from './sendCamera'
import { videoSource } from './source'

const POLL_PAUSE = 1500

/**
 * Asks at once and then after each pause. An abort during a pause is noticed when the pause is
 * over, and it throws even if the wanted status has come, so that the caller's next step doesn't
 * run.
 */
const waitForStatus = async (wanted: string, ask: () => Promise<string>, ended: AbortSignal) => {
  while (!ended.aborted && (await ask()) !== wanted) await new Promise((resolve) => setTimeout(resolve, POLL_PAUSE))
  ended.throwIfAborted()
}

export const BroadcastView = template('broadcastView', {
  setup: (data: { rid: string; record: BroadcastRecord }) => {
    const { rid, record } = data
    const broadcastId = record.broadcast.id
    const source = videoSource(broadcastId)
    const state = popout.context!
    const sending = new AbortController()
    const { signal } = sending
    let video!: HTMLVideoElement
    /** Whether the broadcast went live, once that is known. */
    let live = Promise.resolve(false)

    const onLost = () => {
      toast.error(t('Broadcast_lost'))
      state.streamStatus.set('finished')
      stopStreaming()
    }

    const prepare = async () => {
      if (!navigator.mediaDevices?.getUserMedia) return alert('getUserMedia() is not supported in your browser!')
      const address = `${settings.get('Broadcasting_media_server_url')}/${record.id}`
      await sendCamera(address, { preview: video, ended: signal, onLost })
      const streamId = record.stream.id
      // The order matters: the stream has to be 'active' before 'testing' is requested, and the
      // popout turns 'ready' only when the broadcast itself reports 'testing'.
      await waitForStatus('active', () => realtime.call('livestreamStreamStatus', { streamId }), signal)
      await realtime.call('setLivestreamStatus', { broadcastId, status: 'testing' })
      await waitForStatus('testing', () => realtime.call('getBroadcastStatus', { broadcastId }), signal)
      state.streamStatus.set('ready')
    }

    const goLive = async () => {
      try {
        await realtime.call('setLivestreamStatus', { broadcastId, status: 'live' })
      } catch (error) {
        handleError(error)
        // Going back to 'ready' allows another try. After a stop the status stays as it is, such
        // as the 'finished' that `onLost` has set.
        if (!signal.aborted) state.streamStatus.set('ready')
        return false
      }
      // Stopped while the call was under way, but the broadcast did go live. The result is still
      // true, because `complete` waits for it to know that there is something to end.
      if (signal.aborted) return true
      state.streamStatus.set('broadcasting')
      await saveStreamingOptions(rid, source).catch(handleError)
      return true
    }

    const complete = async (wentLive: Promise<boolean>) => {
      if (!(await wentLive) || !accounts.userId()) return
      // Neither waits for the other, because the page may be closing.
      const { url } = streamingOptionsOf(rid)
      // Somebody may have given the room another stream meanwhile.
      if (!url || url === source.url) saveStreamingOptions(rid, {}).catch(handleError)
      realtime.call('setBroadcastStatus', { broadcastId, status: 'complete' }).catch(handleError)
    }

    const stopStreaming = () => {
      // A lost connection, the popout, the cleanup and the closing page can all lead here, so only
      // the first call may do the work.
      if (signal.aborted) return
      sending.abort()
      complete(live)
    }

    state.broadcaster = {
      startStreaming() {
        // The promise is kept rather than awaited, so that a stop during the call can wait for its
        // outcome.
        live = goLive()
      },
      stopStreaming,
    }
    // Once the signal has aborted, an error is just the result of stopping and isn't shown.
    whenDrawn(() => prepare().catch((error) => signal.aborted || handleError(error)))
    onCleanup(stopStreaming)
    addEventListener('pagehide', stopStreaming, { signal })
    holdPage(() => state.streamStatus.get() === 'broadcasting' && t('Broadcast_will_end'))

    return {
      setVideo(element: HTMLVideoElement) {
        video = element
        // The `muted` attribute only sets the default. The property silences the preview, which
        // would otherwise play the user's own microphone back.
        video.muted = true
      },
    }
  },
  view: ({ setVideo }) => (
    <div class="streaming-popup">
      <video id="player" ref={setVideo} width="380" muted autoplay playsinline />
    </div>
  ),
})
