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

const mayUpload = (type: RegExp) => {
  const accepted = settings.get('FileUpload_MediaTypeWhiteList')
  return settings.get('FileUpload_Enabled') && (!accepted || accepted === '*' || type.test(accepted))
}

export const canRecordAudio = () =>
  (deviceCapture || (navigator.mediaDevices && window.AudioWorkletNode)) &&
  settings.get('Message_AudioRecorderEnabled') &&
  mayUpload(/audio\/(mp3|\*)/i)

export const canRecordVideo = () =>
  (deviceCapture || (navigator.mediaDevices && window.MediaRecorder)) &&
  settings.get('Message_VideoRecorderEnabled') &&
  mayUpload(/video\/(webm|\*)/i)
