/** Stops a stream's tracks when `released` aborts. If it has already, stops them now and throws. */
export const holdStream = (stream: MediaStream, released: AbortSignal) => {
  const release = () => {
    for (const track of stream.getTracks()) track.stop()
  }
  if (released.aborted) release()
  released.throwIfAborted()
  released.addEventListener('abort', release)
  return stream
}

/** Opens the microphone or the camera until `released` aborts, even if that happens while the user is being asked. */
export const openDevices = async (wanted: MediaStreamConstraints, released: AbortSignal) =>
  holdStream(await navigator.mediaDevices.getUserMedia(wanted), released)
