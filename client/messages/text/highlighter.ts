import { phoneShell } from '../../platform/host'
import type { Coloured } from './codeColours'
import type { Answer } from './highlighting'
import programURL from './highlighting?worker&url'

/** In ms. What takes longer stays plain. */
const patience = 1000

/** The phone app's pages are local, and may start a program only from a blob. */
const start = () => {
  const address = new URL(programURL, location.href).href
  const launcher = () => new Blob([`import ${JSON.stringify(address)}`], { type: 'text/javascript' })
  return new Worker(phoneShell ? URL.createObjectURL(launcher()) : address, { type: 'module' })
}

let worker: Worker | undefined

const stop = () => {
  worker?.terminate()
  worker = undefined
}

/** Returns undefined for an unknown language, and for what takes too long. One call at a time. */
export const colour = (code: string, language?: string) =>
  new Promise<Coloured | undefined>((resolve, reject) => {
    let timer: ReturnType<typeof setTimeout>
    const giveUp = () => {
      stop()
      resolve(undefined)
    }
    worker ??= start()
    worker.onerror = () => {
      stop()
      reject(new Error('Highlighting failed'))
    }
    worker.onmessage = ({ data }: MessageEvent<Answer>) => {
      clearTimeout(timer)
      // The time it takes to fetch a language doesn't count.
      if (data.state === 'loaded') timer = setTimeout(giveUp, patience)
      else if (data.state === 'failed') reject(new Error(data.reason))
      else resolve(data.coloured)
    }
    worker.postMessage({ code, language })
  })
