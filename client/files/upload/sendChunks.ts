import { requestURL } from '../../platform/host'
import { RealtimeError } from '../../platform/realtime'

const smallestChunk = 16_384
const largestChunk = 4_096_000
/** How long one chunk should take, in ms: progress stays lively, and a failure costs little. */
const chunkTime = 900
const pauseBetweenChunks = 100
export const pauseBeforeRetry = 2000
export const maxRetries = 6

const delivered = [200, 201, 202, 204]
const refused = [402, 403, 404, 500]
/** 0 is no answer at all, the others come from a proxy that got none. The server may have the chunk. */
const lost = [0, 502, 504]

export const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** One quick answer says little about the connection, so the size grows in steps. */
const nextSize = (size: number, took: number) =>
  Math.round(Math.max(smallestChunk, Math.min(largestChunk, size * 8, (size * chunkTime) / took)))

/** Posts a file's bytes in order. The browser reads each slice as it sends it: the file is never in memory. */
export const sendChunks = async (file: Blob, url: string, onProgress: (part: number) => void, signal: AbortSignal) => {
  let sent = 0
  let size = smallestChunk
  let retries = 0
  while (sent < file.size) {
    signal.throwIfAborted()
    const body = file.slice(sent, sent + size)
    const progress = (sent + body.size) / file.size
    const started = performance.now()
    const status = await fetch(requestURL(`${url}&progress=${progress}`), { method: 'POST', body, signal }).then(
      (answer) => answer.status,
      () => 0,
    )
    signal.throwIfAborted()
    if (delivered.includes(status)) {
      sent += body.size
      size = nextSize(size, performance.now() - started)
      onProgress(progress)
      if (sent < file.size) await pause(pauseBetweenChunks)
    } else if (lost.includes(status)) throw new RealtimeError('connection-lost')
    else if (refused.includes(status) || retries++ === maxRetries) throw new Error('Upload_interrupted')
    else await pause(pauseBeforeRetry)
  }
}
