import { realtime } from '../../platform/realtime'

/** Browsers don't try again what failed to load, so pictures and recordings would be missing for good after a cut. */
export const reloadMissingMedia = () =>
  realtime.onReset(() => {
    for (const picture of document.querySelectorAll<HTMLImageElement>('img[src]'))
      if (picture.complete && !picture.naturalWidth) picture.setAttribute('src', picture.getAttribute('src')!)
    for (const player of document.querySelectorAll<HTMLMediaElement>('audio, video'))
      if (player.networkState === player.NETWORK_NO_SOURCE) player.load()
  })
