import { holdStream, openDevices } from '../../platform/devices'
import { fireGlobalEvent } from '../../shell/embedding/embedding'

const inDesktopShell = () => /electron/i.test(navigator.userAgent)

export const screenShareAvailable = () => inDesktopShell() || Boolean(navigator.mediaDevices?.getDisplayMedia)

/** Asks the desktop shell which screen or window the user wants to share. */
export const getSourceId = (abandoned: AbortSignal) =>
  new Promise<string>((resolve, reject) => {
    const listen = ({ origin, data }: MessageEvent) => {
      if (origin !== location.origin) return
      if (data === 'PermissionDeniedError') reject(new Error(data))
      else if (data?.sourceId) resolve(data.sourceId)
    }
    addEventListener('message', listen, { signal: abandoned })
    abandoned.addEventListener('abort', () => reject(abandoned.reason))
    fireGlobalEvent('get-sourceId', '*')
  })

/** More would cost every participant's connection. */
const [width, height] = [1280, 720]

/** Captures the screen or window that the user chooses, until `released` aborts. */
export const openScreen = async (released: AbortSignal) => {
  if (!inDesktopShell()) {
    const video = { width: { max: width }, height: { max: height } }
    return holdStream(await navigator.mediaDevices.getDisplayMedia({ video }), released)
  }
  const chromeMediaSourceId = await getSourceId(released)
  const mandatory = { chromeMediaSource: 'desktop', chromeMediaSourceId, maxWidth: width, maxHeight: height }
  return openDevices({ audio: false, video: { mandatory } as MediaTrackConstraints }, released)
}
