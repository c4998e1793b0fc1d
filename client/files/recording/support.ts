import { settings } from '../../foundation/settings'
import { phoneShell } from '../../platform/host'

type Capture = (
  done: (clips: { fullPath: string }[]) => void,
  failed: (error: { code: number }) => void,
  options?: { limit: number },
) => void

declare module '../../platform/host' {
  interface PhoneShell {
    /** The device's own recording screens. */
    capture?: { captureAudio: Capture; captureVideo: Capture }
  }
}

/** In the phone app on iOS the page can't record by itself. */
export const deviceCapture = /iPad|iPhone|iPod/.test(navigator.userAgent) ? phoneShell?.capture : undefined

const mayUpload = (type: string) => {
  const accepted = settings.get('FileUpload_MediaTypeWhiteList')?.toLowerCase() || '*'
  const isListed = accepted === '*' || accepted.includes(type) || accepted.includes(type.replace(/\/.*/, '/*'))
  return settings.get('FileUpload_Enabled') && isListed
}

/** MP3 has two names. Returns the one that the server accepts, if any. */
export const audioType = () => ['audio/mpeg', 'audio/mp3'].find(mayUpload)

export const canRecordAudio = () =>
  (deviceCapture || (navigator.mediaDevices && window.AudioWorkletNode)) &&
  settings.get('Message_AudioRecorderEnabled') &&
  audioType()

export const canRecordVideo = () =>
  (deviceCapture || (navigator.mediaDevices && window.MediaRecorder)) &&
  settings.get('Message_VideoRecorderEnabled') &&
  mayUpload('video/webm')
