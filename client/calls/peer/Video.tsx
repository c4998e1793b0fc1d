import { autorun } from '../../platform/reactivity'
import { template, whenDrawn } from '../../platform/templates'

/** Plays a stream. The user's own camera is mirrored, a screen is not. */
export const Video = template('pnVideo', {
  setup: (data: { src?: MediaStream; muted?: boolean; me?: boolean; screen?: boolean }, instance) => {
    autorun(() => {
      const stream = data.src ?? null
      whenDrawn(() => {
        const video = instance.element as HTMLVideoElement
        // Even the same stream would start anew, with a flicker.
        if (video.srcObject !== stream) video.srcObject = stream
      })
    })
    return {}
  },
  view: (_, data) => (
    <video
      class="pn-call__video"
      classList={{ 'pn-call__video--mirrored': data.me && !data.screen }}
      autoplay
      playsinline
      muted={data.muted}
    />
  ),
})
