// Runs on the audio thread, where a busy page can't make it miss any samples.

declare class AudioWorkletProcessor {
  readonly port: MessagePort
}
declare function registerProcessor(name: string, processor: typeof AudioWorkletProcessor): void

const blockLength = 4096

/** Hands the page the microphone's samples in blocks. */
class Sampler extends AudioWorkletProcessor {
  readonly #block = new Float32Array(blockLength)
  #filled = 0

  process([[samples = []]]: Iterable<number>[][]) {
    for (const sample of samples) {
      this.#block[this.#filled++] = sample
      if (this.#filled < blockLength) continue
      this.port.postMessage(this.#block)
      this.#filled = 0
    }
    return true
  }
}

registerProcessor('sampler', Sampler)
