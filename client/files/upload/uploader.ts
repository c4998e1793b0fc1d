import { accounts } from '../../platform/accounts'
import { absoluteURL } from '../../platform/host'
import { type RealtimeError, realtime } from '../../platform/realtime'
import type { FileMeta, StoreName, UploadedFile } from '../names'
import { maxRetries, pause, pauseBeforeRetry, sendChunks } from './sendChunks'

const summaryOf = ({ _id, type, size, name, identify, description, url }: UploadedFile): UploadedFile => ({
  _id,
  type,
  size,
  name,
  identify,
  description,
  url: url.replace(absoluteURL(), '/'),
})

/** One file on its way into one of the server's stores. */
export class FileUploadBase {
  readonly store: StoreName
  readonly meta: FileMeta
  readonly file: Blob
  /** Replace it to hear which fraction of the bytes has arrived. */
  onProgress = (_fraction: number) => {}
  readonly #stopping = new AbortController()

  constructor(store: StoreName, meta: FileMeta, file: Blob) {
    this.store = store
    this.meta = meta
    this.file = file
  }

  /** Resolves to the stored file, or to nothing if the upload was stopped. */
  async start() {
    const { signal } = this.#stopping
    const ended = accounts.duringLogin((ended) => ended)
    ended.addEventListener('abort', () => this.stop(), { signal })
    try {
      for (let retries = 0; ; retries++) {
        try {
          return await this.#transfer(signal)
        } catch (error) {
          if (signal.aborted) return undefined
          if ((error as RealtimeError).error !== 'connection-lost' || retries === maxRetries) throw error
          await pause(pauseBeforeRetry)
        }
      }
    } finally {
      this.stop()
    }
  }

  stop() {
    this.#stopping.abort()
  }

  /** If an answer is lost, nobody knows what the server has by now: only a new transfer is sure to be whole. */
  async #transfer(signal: AbortSignal) {
    const { store, meta, file } = this
    const { fileId, token, url } = await realtime.call('ufsCreate', { ...meta, store })
    try {
      await sendChunks(file, url, (fraction) => this.onProgress(fraction), signal)
      const stored = await realtime.call('ufsComplete', fileId, store, token)
      signal.throwIfAborted()
      return summaryOf(stored)
    } catch (error) {
      // Whether the server manages to clean up changes nothing for the user.
      realtime.call(signal.aborted ? 'ufsStop' : 'ufsDelete', fileId, store, token).catch(() => {})
      throw error
    }
  }
}

export const fileUploadHandler = (store: StoreName, meta: FileMeta, file: Blob) => new FileUploadBase(store, meta, file)
