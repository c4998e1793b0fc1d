import { accounts } from '../../platform/accounts'
import { absoluteURL } from '../../platform/host'
import { randomId } from '../../platform/random'
import { realtime } from '../../platform/realtime'
import type { FileMeta, StoreName, UploadedFile } from '../names'
import { sendChunks } from './sendChunks'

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
  readonly id = randomId()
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
    const { store, meta, file } = this
    const { signal } = this.#stopping
    const ended = accounts.duringLogin((ended) => ended)
    ended.addEventListener('abort', () => this.stop(), { signal })
    const { fileId, token, url } = await realtime.call('ufsCreate', { ...meta, store })
    try {
      await sendChunks(file, url, (fraction) => this.onProgress(fraction), signal)
      const stored = await realtime.call('ufsComplete', fileId, store, token)
      signal.throwIfAborted()
      return summaryOf(stored)
    } catch (error) {
      // Whether the server manages to clean up changes nothing for the user.
      realtime.call(signal.aborted ? 'ufsStop' : 'ufsDelete', fileId, store, token).catch(() => {})
      if (!signal.aborted) throw error
    } finally {
      this.stop()
    }
  }

  stop() {
    this.#stopping.abort()
  }
}

export const fileUploadHandler = (store: StoreName, meta: FileMeta, file: Blob) => new FileUploadBase(store, meta, file)
