import { openDevices } from '../../platform/devices'

const FORMATS = ['video/webm;codecs=vp9', 'video/webm;codecs=vp8', 'video/webm']
const TIME_SLICE = 100

interface Sending {
  preview: HTMLVideoElement
  ended: AbortSignal
  /** The media server has closed the connection, or never had one. */
  onLost(): void
}

/** Records camera and microphone into a media socket, and shows the picture in `preview`, until `ended` aborts. */
export const sendCamera = async (address: string, { preview, ended, onLost }: Sending) => {
  ended.throwIfAborted()
  const socket = new WebSocket(address)
  const opened = new Promise((resolve) => (socket.onopen = resolve))
  socket.onclose = () => ended.aborted || onLost()
  socket.onerror = console.error
  ended.addEventListener('abort', () => socket.close())

  const stream = await openDevices({ video: true, audio: true }, ended)
  preview.srcObject = stream

  // The first chunk holds the recording's header, without which the rest can't be played.
  await opened
  ended.throwIfAborted()
  const recorder = new MediaRecorder(stream, { mimeType: FORMATS.find(MediaRecorder.isTypeSupported) ?? '' })
  recorder.ondataavailable = ({ data }) => {
    if (data.size > 0 && socket.readyState === WebSocket.OPEN) socket.send(data)
  }
  ended.addEventListener('abort', () => recorder.stop())
  recorder.start(TIME_SLICE)
}
