const FORMATS = ['video/webm;codecs=vp9', 'video/webm;codecs=vp8', 'video/webm']
const TIME_SLICE = 100

/** Records camera and microphone into a media socket, and shows the picture in `preview`, until `ended` aborts. */
export const sendCamera = async (address: string, preview: HTMLVideoElement, ended: AbortSignal) => {
  const atEnd = (release: () => void) => {
    if (ended.aborted) release()
    ended.throwIfAborted()
    ended.addEventListener('abort', release)
  }

  const socket = new WebSocket(address)
  const settled = new Promise((resolve) => {
    socket.onopen = resolve
    socket.onclose = resolve
  })
  socket.onerror = console.error
  atEnd(() => socket.close())

  const stream = await navigator.mediaDevices.getUserMedia({ video: true, audio: true })
  atEnd(() => {
    for (const track of stream.getTracks()) track.stop()
  })
  preview.srcObject = stream

  // The first chunk holds the recording's header, without which the rest can't be played.
  await settled
  const recorder = new MediaRecorder(stream, { mimeType: FORMATS.find(MediaRecorder.isTypeSupported) ?? '' })
  recorder.ondataavailable = ({ data }) => {
    if (data.size > 0 && socket.readyState === WebSocket.OPEN) socket.send(data)
  }
  atEnd(() => recorder.stop())
  recorder.start(TIME_SLICE)
}
